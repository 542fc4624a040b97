/** Workspaces, types, roles and forms belong to a person or to an organisation. */
export interface Owned {
  owner?: { type: string; id: unknown }
}

/** Picks what belongs to the owner: an organisation, or `{ type: 'user', id }`. */
export const ownedBy =
  ({ type, id }: Required<Owned>['owner']) =>
  ({ owner }: Owned): boolean =>
    owner?.type === type && owner.id === id
