export const nextId = (records: { id: number }[]) => Math.max(0, ...records.map(record => record.id)) + 1
