import { randomBytes } from 'node:crypto'
import type {
  ActivityRef,
  Attribute,
  Card,
  CardGroup,
  CardGroupAction,
  CardGroupType,
  CardModel,
  CardReminder,
  ContainerLayout,
  EmailTemplate,
  ExportTemplate,
  Org,
  OrgFeaturedItem,
  OrgIntegration,
  OwnerRef,
  Project,
  ProjectLogType,
  ProjectTask,
  ProjectWebhook,
  Request,
  RequestForm,
  Role,
  SmtpConnection,
  StoredFile as FileRecord,
  StreamItem,
  Team,
  Timestamp,
  User,
  UserRef,
  View,
} from '../src/services/records.ts'
import { Refusal } from './refusal.ts'

/** A record as it is kept: with a number for its id, and without what is worked out for each answer. */
type Stored<Record, WorkedOut extends keyof Record = never> = Omit<Record, 'id' | WorkedOut> & { id: number }

export type StoredUser = Stored<
  User,
  'avatar' | 'orgs' | 'can_be_deleted' | 'has_password' | '2fa_enabled' | 'display_name_value'
> & {
  /** Salt and hash; null until the person chooses one. */
  password: string | null
  /** Id of the uploaded picture; null for the generated one. */
  avatar_file_id: number | null
  two_factor_secret: string | null
  /** Offered, but no code has come back yet. */
  two_factor_draft: string | null
  /** Salt and hash of what signs in once in place of a code. */
  two_factor_recovery?: string
  api_keys: string[]
  third_party_accounts: { provider: string; name: string }[]
  socketio_token: string
  is_disabled: boolean
  can_join_organizations: boolean
  created_at: Timestamp
  last_access_at: Timestamp | null
  /** What only the administration is told. */
  account: Partial<{
    last_login_at: Timestamp
    last_activity_at: Timestamp
    disabled_at: Timestamp
    is_auto_disabled: boolean
    is_deleted: boolean
    must_reset_password_at_login: boolean
    created_by: number
    invited_by: number
  }>
}

export type StoredOrg = Stored<
  Org,
  'permission' | 'nb_members' | 'nb_invites' | 'has_projects' | 'members' | 'featured_items'
> & {
  attributes: Attribute[]
  sso: SsoSettings
  created_at: Timestamp
}

export interface SsoSettings {
  provider: string | null
  idp_metadata_url: string | null
  entity_id: string | null
  login_url: string | null
  x509_cert: string | null
  auto_join_from_domain: string | null
}

/** A member of an organisation, or (without `user_id`) an invitation. */
export interface StoredOrgMember {
  id: number
  org_id: number
  user_id: number | null
  email: string | null
  permission: number
  is_observer: boolean
}

export type StoredTeam = Stored<Team, 'owner' | 'is_member' | 'permission'> & { org_id: number }

export interface TeamMembership {
  id: number
  team_id: number
  org_member_id: number
  permission: number
}

export type StoredProject = Stored<
  Project,
  | 'owner'
  | 'team'
  | 'created_by'
  | 'top_level_card'
  | 'is_private'
  | 'is_member'
  | 'can_join'
  | 'can_edit'
  | 'has_guide'
  | 'user_permissions'
  | 'guide'
  | 'dashboard_group'
> & {
  owner: OwnerRef
  team_id: number | null
  created_by: number
  guide: string
  attribute_containers: ContainerLayout
  created_at: Timestamp
}

/** A member of a project, or (without `user_id`) an invitation. */
export interface StoredProjectMember {
  id: number
  project_id: number
  user_id: number | null
  email: string | null
  role_id: number | null
}

/** `path`, and what depends on the reader, are added by `cardAnswer` in cards/answers.ts. */
export type StoredCard = Stored<Card, 'path' | 'is_pinned' | 'is_parent_archived' | 'link' | 'project'> & {
  parent_id: number | null
  link_id: number | null
  /** For filters and exports; clients are not told. */
  created_by?: UserRef | null
  /** The address of who sent it. It outlives the request, and goes along to copies: no stranger is to read it there. */
  sender_email?: string | null
  /** The field that holds it: the team may correct it there. */
  sender_field_id?: Attribute['id']
  /** Fields that only this card has. */
  self_attributes?: Attribute[]
  /** The type that it last had, which its present project may lack. */
  former_model_id?: Card['model_id']
  /** The groups that it has left with other projects, by their ids. */
  former_groups?: Record<number, Card['groups']>
}

/** A card's time in a group. */
export interface Stay {
  id: number
  card_id: number
  /** With its name: a deleted group leaves only that. */
  group: ActivityRef
  from: Timestamp
  /** Null while the card is still there. */
  to: Timestamp | null
  /** Who brought it, if that is known. */
  user: UserRef | null
}

export type StoredGroup = Stored<CardGroup>
export type StoredModel = Stored<CardModel>
export type StoredStreamItem = StreamItem & { id: number }
export type StoredView = Stored<View> & { created_by: number }
export type StoredRequest = { id: number; token: string; form_id: number; card_id: number } & Pick<
  Request,
  'email' | 'closed'
>

export interface StoredFile {
  id: number
  /** Null for files that belong to no project, such as avatars. */
  project_id: number | null
  /** Hard to guess: files are opened without sign-in. */
  key: string
  name: string
  mimetype: string | null
  data: Buffer
}

export type StoredEmailTemplate = Omit<EmailTemplate, 'attachments'> & {
  project_id: number
  attachments: { id: number; file: FileRecord }[]
}

export interface SentEmail extends Pick<EmailTemplate, 'id' | 'subject' | 'reply_to' | 'body'> {
  project_id: number
  sent_at: Timestamp
  from: string
  to: string
  attachments: FileRecord[]
}

export interface Job {
  id: number
  user_id: number
  polls: number
  /** The job ends at this poll. */
  endsAtPoll: number
  fails: boolean
  /** Does the work when the job ends, and gives the address of the result, if there is one. */
  finish: () => string | null
  giveUp: () => void
  result: string | null
  ended: boolean
}

/** Records of one kind by id. */
class Table<Row extends { id: number }> {
  private rows = new Map<number, Row>()
  private lastId = 0

  constructor(private readonly called: string) {}

  /** Stores the record under the next free id. */
  insert(row: Omit<Row, 'id'>): Row {
    const stored = { ...row, id: ++this.lastId } as Row
    this.rows.set(stored.id, stored)
    return stored
  }

  get(id: number | string | null | undefined): Row | undefined {
    return id === null || id === undefined ? undefined : this.rows.get(Number(id))
  }

  /** The record, or an answer 404. */
  need(id: number | string | null | undefined): Row {
    const row = this.get(id)
    if (!row) throw new Refusal(404, `There is no such ${this.called}`)
    return row
  }

  all(): Row[] {
    return [...this.rows.values()]
  }

  where(test: (row: Row) => boolean): Row[] {
    const found: Row[] = []
    for (const row of this.rows.values()) if (test(row)) found.push(row)
    return found
  }

  first(test: (row: Row) => boolean): Row | undefined {
    for (const row of this.rows.values()) if (test(row)) return row
    return undefined
  }

  delete(id: number): void {
    this.rows.delete(id)
  }

  deleteWhere(test: (row: Row) => boolean): void {
    for (const row of this.where(test)) this.rows.delete(row.id)
  }

  clear(): void {
    this.rows.clear()
    this.lastId = 0
  }
}

/** Numbers the cards of each workspace as they come, without a look through all of them for the last. */
class CardTable extends Table<StoredCard> {
  private readonly last = new Map<number, number>()

  /** A number and a place that no card of the workspace has had. Its main board comes first, and gets 0. */
  next(projectId: number): { ref: number; position: number } {
    const next = (this.last.get(projectId) ?? -1) + 1
    this.last.set(projectId, next)
    return { ref: next, position: next }
  }

  override insert(card: Omit<StoredCard, 'id'>): StoredCard {
    const { project_id, ref, position } = card
    this.last.set(project_id, Math.max(this.last.get(project_id) ?? 0, ref, position))
    return super.insert(card)
  }

  override clear(): void {
    super.clear()
    this.last.clear()
  }
}

/** Finds the stays of a card without a look through those of thousands of others. */
class StayTable extends Table<Stay> {
  private readonly byCard = new Map<unknown, Stay[]>()

  of({ id }: { id: unknown }): readonly Stay[] {
    return this.byCard.get(id) ?? []
  }

  override insert(row: Omit<Stay, 'id'>): Stay {
    const stay = super.insert(row)
    this.byCard.set(stay.card_id, [...this.of({ id: stay.card_id }), stay])
    return stay
  }

  override clear(): void {
    super.clear()
    this.byCard.clear()
  }
}

/** Everything the server knows. It lives in memory, once per process, and starts fresh. */
export const db = {
  users: new Table<StoredUser>('user'),
  orgs: new Table<StoredOrg>('organisation'),
  orgMembers: new Table<StoredOrgMember>('member'),
  teams: new Table<StoredTeam>('team'),
  teamMembers: new Table<TeamMembership>('team member'),
  featuredItems: new Table<OrgFeaturedItem & { org_id: number; object_id: number }>('featured item'),
  integrations: new Table<OrgIntegration>('integration'),

  projects: new Table<StoredProject>('workspace'),
  projectMembers: new Table<StoredProjectMember>('member'),
  roles: new Table<Role>('role'),
  views: new Table<StoredView>('view'),
  files: new Table<StoredFile>('file'),
  projectIntegrations: new Table<{
    id: number
    project_id: number
    instance_id: number
    options: Record<string, unknown>
  }>('integration'),
  recurringCards: new Table<ProjectTask>('recurring card'),
  webhooks: new Table<ProjectWebhook>('webhook'),
  templateIcons: new Table<{ id: number; project_id: number; icon: string }>('icon'),
  templateUses: new Table<{ id: number; user_id: number; template_id: number }>('use of a template'),
  exportTemplates: new Table<ExportTemplate>('export template'),
  emailTemplates: new Table<StoredEmailTemplate>('e-mail template'),
  smtpConnections: new Table<{ id: number; project_id: number; connection: SmtpConnection }>('connection'),
  sentEmails: new Table<SentEmail>('e-mail'),
  requestForms: new Table<RequestForm>('form'),
  requests: new Table<StoredRequest>('request'),
  shares: new Table<{
    id: number
    token: string
    project_id: number
    object_type: 'card' | 'view'
    object_id: number
    form_ids: number[]
  }>('shared link'),

  cards: new CardTable('card'),
  groups: new Table<StoredGroup>('group'),
  stays: new StayTable('stay'),
  groupTypes: new Table<CardGroupType>('context'),
  groupActions: new Table<CardGroupAction>('automation'),
  models: new Table<StoredModel>('card type'),
  /** Field definitions stand in their owner's `attributes`; their ids come from here. */
  fieldIds: new Table<{ id: number }>('field'),
  logTypes: new Table<ProjectLogType>('log category'),
  /** Activities, comments and logs share one range of ids. */
  stream: new Table<StoredStreamItem>('entry'),
  pins: new Table<{ id: number; user_id: number; card_id: number }>('pin'),
  cardSubscriptions: new Table<{ id: number; user_id: number; card_id: number; send_emails: boolean }>(
    'subscription',
  ),
  groupSubscriptions: new Table<{
    id: number
    user_id: number
    group_id: number
    send_emails: boolean
    notify_card_changes: boolean
  }>('subscription'),
  reminders: new Table<CardReminder & { user_id: number }>('reminder'),

  /** Unread activities. */
  notifications: new Table<{ id: number; user_id: number; activity_id: number; is_read: boolean }>(
    'notification',
  ),
  jobs: new Table<Job>('job'),
}

export function clearData(): void {
  for (const table of Object.values(db)) table.clear()
}

/** A key that nobody guesses, safe in addresses. */
export const secretKey = (): string => randomBytes(18).toString('base64url')

/** "2026-12-24 18:30:00", in UTC. */
export const utcText = (time: Timestamp): string =>
  new Date(time * 1000).toISOString().slice(0, 19).replace('T', ' ')

export const now = (): Timestamp => Math.floor(Date.now() / 1000)
