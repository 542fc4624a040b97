export class StoreError extends Error {}

/** A record, or an object to remove, is missing. */
export class StoreNotFoundError extends StoreError {}
