/**
 * The records that client and server exchange, under their wire names. Optional fields that only the client fills are
 * marked so: stores keep records as they arrive and add to them in place.
 */

/** Ids are numbers; records that the client makes itself (drafts, cards not saved yet, value columns) have a text. */
export type Id = number | string

/** "YYYY-MM-DD" */
export type DateText = string
/** Unix seconds */
export type Timestamp = number

// People

export interface UserRef {
  id: number
  username: string
  display_name: string
  avatar: string
  email?: string
  deleted?: boolean
  special?: boolean
  is_from_approved_domain?: boolean
}

export interface User extends UserRef {
  display_name_value?: string
  is_auto_generated_avatar?: boolean
  email: string
  email_validated: boolean
  email_notifications?: boolean
  email_newsletter?: boolean
  preferred_default_view?: string | null
  preferred_template_library_tag?: string | null
  locale: string
  app_params: AppParams
  onboarded: string[]
  was_invited?: boolean
  orgs: number[]
  is_morvane_admin: boolean
  is_morvane_super_admin: boolean
  is_observer: boolean
  can_create_projects: boolean
  can_create_private_projects: boolean
  can_create_organizations: boolean
  can_autocomplete_invites: boolean
  /** Only in the full record. */
  can_be_deleted?: boolean
  /** Only in the full record. */
  has_password?: boolean
  '2fa_enabled': boolean
  needs_terms_validation: boolean
  system_message: string | null
  socketio_token?: string
}

/** Preferences of the interface, kept on the server under free keys. */
export type AppParams = Record<string, unknown>

// Cards

export type CardStateId =
  'undecided' | 'dropped' | 'accepted' | 'in_progress' | 'waiting' | 'completed' | 'closed'

/** A built-in state, or (with `alias`) a group that stands for one under its own name. */
export interface CardState {
  id: Id
  label: string
  icon: string | null
  finished: boolean
  alias?: CardStateId
  parent_id?: Id | null
}

export interface CardPathEntry {
  /** Card id as text. */
  id: string
  title: string
  ref: number
}

export interface CardGroupMembership {
  id: Id
  type_id: number | null
  /** Place among the cards of the same parent in the group, from 0. */
  position: number
  scope?: GroupScope
  title?: string
  parent_id?: Id | null
  owner?: OwnerRef
}

export interface FieldValue {
  id: number
  name: string
  type: FieldTypeName
  value: unknown
}

export interface Card {
  id: Id
  /** Number within the project; the top-level card has 0. */
  ref: number
  title: string
  full_title?: string
  project_id: number
  parent_id: Id | null
  path: CardPathEntry[]
  /** Place in the project-wide order, from 1. */
  position: number
  groups: CardGroupMembership[]
  attributes: FieldValue[]
  model_id: Id | null
  state: CardStateId
  state_alias_id: Id | null
  finished: boolean
  is_link: boolean
  link_id?: Id | null
  link?: LinkedCard | null
  /** False: a mirror, which shows the linked card's type, fields, state and cover. */
  link_has_own_attributes?: boolean
  broken_link?: boolean
  board_created: boolean
  board_bgcolor?: string | null
  nb_children: number
  nb_finished_children: number
  nb_completed_pct: number
  nb_comments: number
  image_cover_url: string | null
  is_archived: boolean
  is_parent_archived?: boolean
  is_pinned: boolean
  is_template: boolean
  has_self_attributes?: boolean
  /** Card type of new cards below this one. */
  default_child_card_model_id?: Id | null
  from_request?: { form_id: number; token: string; user?: UserRef | null; email?: string | null } | null
  share_token?: string | null
  owner?: OwnerRef
  created_at: Timestamp
  updated_at: Timestamp
  started_at?: Timestamp | null
  finished_at?: Timestamp | null
  /** Sent along with some answers; not kept on the stored card. */
  project?: Project
  /** Client only: not saved yet. */
  _temp?: boolean
  /** Client only: id of the offline queue's entry that will create the card. */
  offline?: string
}

export type LinkedCard = Partial<Omit<Card, 'id'>> & { id: Id; project_slug?: string }

export interface CardSubscription {
  card_id: Id
  send_emails: boolean
}

export interface CardReminder {
  id: number
  card_id: Id
  targets: string | string[]
  /** UTC, "YYYY-MM-DD HH:mm:ss" */
  reminding_date: string | null
  attribute_id: number | null
  /** As which of the targets the user is reminded. */
  user_target: string | null
}

// Groups and group types

/** Where the groups of a type hang: on one board, on the project's top-level card, or on the organisation. */
export type GroupScope = 'card' | 'project' | 'org'

export interface OwnerRef {
  id: number
  type: 'user' | 'org'
}

export interface CardGroup {
  id: Id
  title: string
  description: string | null
  color: string | null
  icon: string | null
  type_id: number | null
  scope: GroupScope
  /** Absent for scope "org". */
  parent_id?: Id | null
  owner?: OwnerRef
  /** From 1, among the groups of the same type and parent. */
  position: number
  is_archived: boolean
  is_active: boolean
  /** A text on the wire, local midnight in the store. */
  start_date: DateText | Date | null
  end_date: DateText | Date | null
  show_flow_indicator: boolean
  always_show_description: boolean
  is_creation_hidden: boolean
  card_state: CardStateId | null
  default_card_model_id: Id | null
  /** A members field that receives whoever creates a card in the group. */
  auto_assign_user: number | null
  max_cards_limit: number | null
  validation_rule: string | null
  nb_cards: number
  nb_finished_cards: number
  progress: number
  has_actions: boolean
  /** Of a group that stands for a person. */
  avatar?: string | null
}

export interface CardGroupType {
  id: number
  name: string
  singular_name: string | null
  plural_name: string | null
  description: string | null
  icon: string | null
  scope: GroupScope
  one_group_per_card: boolean
  auto_random_color: boolean
  auto_assign_period: string | null
  used_by: number[]
  is_project_specific: boolean
  owner: OwnerRef
  /** Set on hidden types, which hold the choices of a field. */
  attribute_id?: number | null
}

export interface CardGroupSubscription {
  group_id: Id
  send_emails: boolean
  notify_card_changes: boolean
}

export interface CardActionType {
  id: string
  name: string
  title: string
  formatted_title: string
  options: OptionSpec[]
}

export interface CardGroupAction {
  id: number
  group_id: Id
  action: string
  options: Record<string, unknown>
}

// Card types and fields

export type FieldTypeName =
  | 'bool'
  | 'content'
  | 'date'
  | 'files'
  | 'group_type'
  | 'group_type_multiple_choice'
  | 'indicators'
  | 'labels'
  | 'likes'
  | 'location'
  | 'members'
  | 'number'
  | 'relationships'
  | 'card'
  | 'choice'
  | 'size'
  | 'text'
  | 'email'
  | 'url'
  | 'phone'
  | 'skype_username'
  | 'time'
  | 'encrypted_text'
  | 'separator'
  | 'header'
  | 'statictext'
  | 'spacer'
  | 'formula'
  | 'remote_choice'
  | 'remote_value'
  | 'remote_action_btn'
  | '__state__'
  | '__project__'

/** What a field of that type can say, from small to large. */
export const sizes = ['S', 'M', 'L', 'XL'] as const

/** A field definition. */
export interface Attribute {
  id: number
  name: string
  type: FieldTypeName
  description?: string | null
  default_value?: unknown
  is_pii?: boolean
  options?: Record<string, unknown>
  container?: string | null
  position?: number
  /** Place per project id: container, relative position, order. */
  positions?: Record<string, [string | null, number, number]>
  group_type_id?: number | null
  required?: boolean
  is_from_integration?: boolean
  is_async?: boolean
  /** On fields filled by a search: whether that search can be read. */
  valid_options?: boolean
  /** Client only: the card type or base model that owns the field. */
  model_id?: Id
  model_is_base?: boolean
  model_name?: string
}

/** Groups of container names, as the card view lays them out. */
export type ContainerLayout = string[][]

export interface CardModel {
  /** A number, or "project" or "org" and the owner's id for the base models. */
  id: Id
  name: string
  attributes: Attribute[]
  /** Per project id for a card type, one layout for a base model. */
  attribute_containers: Record<string, ContainerLayout> | ContainerLayout
  card_color: string | null
  indicator: string | null
  children_default_model_id?: Id | null
  card_template_id?: Id | null
  extends_id?: Id | null
  used_by: number[]
  is_project_specific?: boolean
  owner?: OwnerRef
  copied_from?: Id | null
  base_model_id?: number
  base_model_type?: 'project' | 'org'
  /** Client only. */
  style_class_name?: string | null
}

/** One entry of a settings form that the server defines. */
export interface OptionSpec {
  name: string
  title?: string
  helplink?: string
  widget?: string
  widget_options?: Record<string, unknown>
  required?: boolean
  disabled?: boolean
  description?: string
  default?: unknown
}

export interface ChartType {
  name: string
  title: string
  description?: string
  options: OptionSpec[]
  /** The section of the charts library that lists it. */
  category?: string
  /** Offered once for each object of this kind, such as "logs", and not by itself. */
  available_for?: string
  hidden?: boolean
}

export interface AttributeTypeSchema {
  id: string
  options: OptionSpec[]
}

// Projects

export interface ProjectOwner extends OwnerRef {
  name: string
  slug?: string
  color?: string | null
  locked?: boolean
  permission?: number | null
  attributes?: Attribute[]
}

export interface Project {
  id: number
  slug: string
  title: string
  color: string | null
  owner: ProjectOwner
  team: { id: number; name: string; slug: string } | null
  created_by: UserRef
  top_level_card: Card
  top_level_card_id: Id
  is_archived: boolean
  is_template: boolean
  is_public: boolean
  is_private: boolean
  is_member: boolean
  is_admin?: boolean
  can_join: boolean
  can_edit: boolean
  push_id: string
  /** Null while the project is usable; otherwise the job that works on it, or "error". */
  status?: string | null
  import_errors?: string[] | null
  has_guide: boolean
  guide?: string
  user_permissions: PermissionRecord[]
  attributes: Attribute[]
  attribute_containers: ContainerLayout
  use_org_attributes: boolean
  image_cover_url: string | null
  created_at?: Timestamp
  last_activity_at: Timestamp
  send_emails: boolean
  allow_anon_inbound_emails: boolean
  pii_identifier_attribute_id: number | null
  default_child_card_model_id: Id | null
  default_org_member_role_id: number | null
  public_role_id: number | null
  team_members_can_observe: boolean
  team_members_can_autojoin: boolean
  include_in_template_library: boolean
  template_tags: string[]
  template_description: string | null
  template_locale: string | null
  template_author: string | null
  template_preview_media_url: string | null
  /** Client only: which list of the dashboard holds the project. */
  dashboard_group?: 'user' | 'shared' | number | null
  /** Client only: the cover's address, also while `image_cover_url` waits for the picture. */
  _image_cover_url?: string | null
  image_cover_loading?: boolean
  image_cover_loaded?: boolean
}

/** The answer that opens a board: the project with everything its screens need. */
export interface BoardPayload extends Project {
  board?: Card
  board_groups?: CardGroup[]
  board_states?: CardState[]
  models?: CardModel[]
  group_types?: CardGroupType[]
  log_types?: ProjectLogType[]
  views?: View[]
  members?: ProjectMember[]
  card_subscriptions?: CardSubscription[]
  group_subscriptions?: CardGroupSubscription[]
  request_forms?: RequestForm[]
}

export interface GroupedProjects {
  pins?: Card[]
  user?: Project[]
  shared?: Project[]
  orgs: [Org, Project[], Team[]][]
}

/** A member, or (without `user`) a pending invitation. */
export interface ProjectMember {
  id: Id
  /** Set by the client. */
  project_id?: number
  user?: UserRef
  email?: string
  role?: { id: number; name: string } | null
  is_observer?: boolean
  is_org_member?: boolean
  is_org_owner?: boolean
  is_org_admin?: boolean
  permission?: number
  teams?: { id: number; name: string; perm: number }[]
}

export interface ProjectLogType {
  id: number
  name: string
  is_project_specific: boolean
  used_by: number[]
  attributes: Attribute[]
  owner?: OwnerRef
}

export interface ProjectIntegration {
  id: Id
  instance_id?: number
  project_id?: number
  name: string
  icon: string
  description: string
  options: Record<string, unknown>
}

/** A schedule that creates cards from a hidden template. */
export interface ProjectTask {
  id: number
  project_id: number
  template_id: Id
  groups: Id[]
  /** "daily", or "weekly:" and "monthly:" days joined with commas, in UTC. */
  recurrence: string
  recurring_time: string | null
}

export interface ProjectWebhook {
  id: number
  project_id: number
  url: string
  events: string[]
  active: boolean
  card_object_only: boolean
  card_object_only_as_array: boolean
  last_called_at?: Timestamp | null
  last_call_response_code?: number | null
  last_call_response_body?: string | null
}

export interface ExportTemplate {
  id: number
  project_id: number
  name: string
  format: string
  attributes: string[]
}

export interface StoredFile {
  id: number
  name: string
  url: string
  mimetype: string | null
  isImage?: boolean
  size?: number
  /** Kept by another service, which alone can show it. */
  external?: boolean
}

// Roles

export type PermissionObject =
  | 'card'
  | 'attribute'
  | 'card_comment'
  | 'card_log'
  | 'request'
  | 'card_group'
  | 'project'
  | 'card_group_type'
  | 'card_model'
  | 'card_log_type'
  | 'request_form'

export type PermissionAction =
  | 'CREATE'
  | 'EDIT'
  | 'SWITCH_MODEL'
  | 'ARCHIVE'
  | 'DELETE'
  | 'DELETE_MINE'
  | 'MOVE_CARDS'
  | 'MANAGE_SUB_BOARDS'
  | 'MANAGE_RECURRING'
  | 'MANAGE_REMINDERS'
  | 'MANAGE_SHARED_VIEWS'
  | 'MANAGE_AUTO_ACTIONS'
  | 'ACCESS'
  | 'OPTIONS'
  | 'MANAGE_PII_DATA'
  | 'MANAGE_ATTRIBUTES'
  | 'IMPORT_DATA'
  | 'EXPORT_DATA'
  | 'MANAGE_EMAIL_TEMPLATES'

/** What a role grants: by default, in one project, or on one object of a project. */
export interface PermissionRecord {
  id?: number
  object_type: PermissionObject
  project_id: number | null
  object_id: Id | null
  actions: PermissionAction[]
}

export interface Role {
  id: number
  name: string
  description: string
  is_builtin: boolean
  owner: OwnerRef
  permissions: PermissionRecord[]
  project_ids_with_specific_permissions: number[]
  is_authorized_as_guest: boolean
}

// Stream

/** What an activity speaks of; `value` depends on `type`. */
export interface ActivityRef {
  type: string
  id?: Id
  value: unknown
}

interface StreamEntry {
  id: Id
  /** A text is read as a date. */
  date: Timestamp | string
  project_id: number
  card_id?: Id
  /** Client only, filled when the entry enters the store. */
  formatted_date?: string
  formatted_date_complete?: string
  date_hours_only?: string
}

export interface Activity extends StreamEntry {
  stream_type: 'activity'
  actor: UserRef | string | null
  verb: string
  message: string
  object?: ActivityRef | string | null
  sub_object?: ActivityRef | string | null
  origin?: ActivityRef | string | null
  target?: ActivityRef | string | null
  org_id?: number | null
}

export interface CardComment extends StreamEntry {
  stream_type: 'comment'
  card_id: Id
  user: UserRef
  message: string
  is_pinned: boolean
  show_in_request: boolean
  /** Client only: waits in the offline queue. */
  offline?: boolean
}

export interface CardLog extends StreamEntry {
  stream_type: 'log'
  card_id: Id
  user: UserRef
  type_id: number
  attributes: FieldValue[]
}

export type StreamItem = Activity | CardComment | CardLog

// Views

export interface GroupBySpec {
  type: 'nothing' | 'group_type' | 'attribute' | 'name' | 'projects' | 'orgs' | 'teams'
  id?: Id
}

/** A kind and its ids, such as ["projects", 12, 14]. */
export type FilterScope = ['user' | 'org' | 'projects' | 'project', ...number[]]

export interface View {
  id: Id
  name: string
  icon: string | null
  mode: string
  mode_options: Record<string, unknown>
  group_by: GroupBySpec[] | GroupBySpec | null
  filter: string | null
  filter_scopes: FilterScope[] | null
  include_archived: boolean
  include_descendants: boolean
  /** Absent (not null) on views that span projects. */
  project_id?: number
  org_id?: number | null
  card_ref: number | null
  limit_to_ref: boolean
  is_public: boolean
  position: number
  share_token?: string | null
  /** Older forms of grouping, still stored with some views. */
  group_type_id?: number | null
  group_by_attribute_id?: number | null
  /** Client only: unsaved changes, of the view named by `from_view_id` if any. */
  _draft?: boolean
  from_view_id?: Id
  /** What that view showed when the changes began. */
  _begun_from?: Partial<View>
}

// Organisations

export interface Org {
  id: number
  slug: string
  name: string
  description?: string | null
  /** "user" is a personal space, whose id is the user's. */
  type: 'org' | 'user'
  color: string | null
  cover_color?: string | null
  image_cover_url?: string | null
  logo_url?: string | null
  /** 0 contractor, 1 user, 2 manager, 3 admin, 4 owner; null when not a member. */
  permission: number | null
  locked: boolean
  can_create_projects: boolean
  can_create_private_projects: boolean
  prevent_deletion?: boolean
  can_self_export?: boolean
  max_allowed_users?: number | null
  nb_members?: number
  nb_invites?: number
  has_projects?: boolean
  no_org_context?: boolean
  attributes?: Attribute[]
  attribute_containers?: ContainerLayout
  default_org_member_role_id?: number | null
  default_public_role_id?: number | null
  default_template_id?: number | null
  /** Only in the answer of the organisation's own read. */
  members?: OrgMember[]
  /** Only in the answer of the organisation's own read. */
  featured_items?: OrgFeaturedItem[]
}

export interface Team {
  id: number
  slug: string
  name: string
  description?: string | null
  color: string | null
  icon: string | null
  owner: { id: number }
  is_member: boolean
  /** 1 user, 2 manager, 3 admin. */
  permission?: number | null
  org_members_can_observe: boolean
  org_members_can_autojoin: boolean
}

/** A member, or (without `user`) a pending invitation. */
export interface OrgMember {
  id: number
  /** Set by the client. */
  org_id?: number
  user?: UserRef
  email?: string
  permission: number
  role?: { name: string }
  teams: { id: number; name: string; perm: number }[]
  is_observer: boolean
  is_org_admin: boolean
}

export interface OrgFeaturedItem {
  id: number
  /** Set by the client. */
  org_id?: number
  type: 'project' | 'request_form' | 'file'
  name: string
  url: string
  object?: { mimetype?: string | null }
}

export interface OrgIntegration {
  id: number
  org_id: number
  name: string
  icon: string
  description: string
  needs_authorization: boolean
  authorized: boolean
  error: string
  has_hooks: boolean
}

export interface IntegrationType {
  id: string
  name: string
  icon: string
  description: string
  needs_authorization: boolean
  has_hooks: boolean
  options: OptionSpec[]
}

// Request forms

export interface RequestFormField {
  id?: number
  /** "title", "attribute", "header", "text", or a value captured from the submission ("browser", "country", …). */
  type: string
  label?: string
  description?: string | null
  required?: boolean
  attribute?: (Attribute & { group_type?: CardGroupType }) | null
  attribute_id?: number | null
}

export interface RequestForm {
  id: number
  slug: string
  project_id: number
  owner: OwnerRef
  name: string
  description: string | null
  header_color: string | null
  /** 0 members of the project, 1 of the organisation, 2 anybody with the link. */
  public_permission: number
  email_required: boolean
  send_confirmation_email: boolean
  email_message: string | null
  email_sender: string | null
  request_page: boolean
  allow_comments: boolean
  editable_after_submit: boolean
  tracking_group_type_id: number | null
  tracking_group_ids?: Id[]
  tracking_groups: { id: Id; title: string; position: number }[]
  notify_requester_of_group_change: boolean
  anonymous_email_field_idx: number | null
  allow_request_via_email: boolean
  inbound_email: string
  email_subject_field_idx: number | null
  email_body_field_idx: number | null
  email_attachments_field_idx: number | null
  add_card_to_group_id: Id | null
  card_model_id: Id | null
  add_to_parent_id: Id | null
  fields: RequestFormField[]
  featured?: boolean
}

/** What the sender of a form follows; without `id` and `token` when the form has no such page. */
export interface Request {
  id?: number
  token?: string
  form: RequestForm
  card_id: Id
  title: string
  email: string | null
  attributes: FieldValue[]
  groups: CardGroup[]
  current_group_id: Id | null
  comments: CardComment[]
  closed: boolean
}

// The rest

export interface ShareLink {
  token: string
  object_type: 'card' | 'view'
  object?: unknown
  forms: { id: number; slug: string; name: string }[]
}

export interface EmailTemplate {
  id: number
  name: string
  subject: string
  /** A name. Without one, the server uses that of the team. */
  sender: string | null
  /** Without it, replies are discarded. */
  reply_to: string | null
  /** Markdown, in which a field stands as "{{marker}}". */
  body: string
  attachments: { id: number; file: { name: string } }[]
  /** Why the last attempt to send it failed. */
  render_error?: string
}

export type TemplateMarker = [label: string, name: string]

/** A workspace's own mail server. */
export interface SmtpConnection {
  server: string
  port: number
  username: string | null
  password: string | null
  use_tls: boolean
  default_sender: string | null
}

/** The single sign-on of an organisation. */
export interface SsoConfig {
  domain: string
  domain_ownership_validated: boolean
  can_auto_join_from_domain: boolean
  /** The domain, while all of its addresses sign in this way and join. */
  auto_join_from_domain: string | null
  provider: { name: string } | null
  /** A SAML identity provider is given by this address, or by the three details after it. */
  idp_metadata_url: string | null
  entity_id: string | null
  login_url: string | null
  x509_cert: string | null
  morvane_login_url: string
  acs_url: string
  metadata_url: string
}

export interface SsoProvider {
  name: string
  title: string
  /** It is set up on a page of the server. */
  needs_setup: boolean
}
