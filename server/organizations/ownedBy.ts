export interface Owned {
  owner: { type: string; id: unknown }
}

/** Picks the workspaces, types and forms that belong to an organisation. */
export const ownedBy =
  (org: { id: number }) =>
  ({ owner }: Owned): boolean =>
    owner.type === 'org' && owner.id === org.id
