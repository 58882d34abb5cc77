/** Hubs, keypads and the tool that reads remotes number their services and characteristics alike. */
export const uuid = (digits: string) => `6e40${digits}-b5a3-f393-e0a9-e50e24dcca9e`

/** A hub's service and its characteristics; their four digits name the steps that a test can make go wrong. */
export const GATT = {
  service: uuid('0001'),
  nonce: uuid('0002'),
  unlock: uuid('0003'),
  tables: uuid('0004'),
  info: uuid('0005'),
  result: uuid('0006'),
  update: uuid('0007'),
  updateData: uuid('0008'),
  door: uuid('0009'),
  sensorUpdate: uuid('000a'),
  sensorUpdateData: uuid('000b'),
  keypadLog: uuid('000d'),
}
