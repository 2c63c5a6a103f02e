/** An id for a new row, as this person's phone would make it. */
export const idBy = (maker: { id: string }) => crypto.randomUUID().slice(0, 24) + maker.id.slice(24);
