import { writeFileSync } from 'node:fs'

/** Writes the sound of the door alarm, two tones in turn: `node scripts/alarm-sound.mjs`. */
const RATE = 16_000
const TONES = [880, 1175]
const TONE_SECS = 0.35
const SECS = 4 * TONES.length * TONE_SECS

const samples = Int16Array.from({ length: RATE * SECS }, (_, at) => {
  const time = at / RATE
  const turn = Math.floor(time / TONE_SECS)
  const angle = 2 * Math.PI * TONES[turn % TONES.length] * time
  // Odd harmonics carry through a door and out of a small loudspeaker.
  const wave = Math.sin(angle) + Math.sin(3 * angle) / 3 + Math.sin(5 * angle) / 5
  const inTone = time - turn * TONE_SECS
  const edge = Math.min(1, inTone / 0.01, (TONE_SECS - inTone) / 0.01)
  return 0.9 * 32_767 * edge * wave
})

const header = Buffer.alloc(44)
header.write('RIFF', 0)
header.writeUInt32LE(36 + samples.byteLength, 4)
header.write('WAVEfmt ', 8)
header.writeUInt32LE(16, 16)
header.writeUInt16LE(1, 20) // PCM
header.writeUInt16LE(1, 22) // one channel
header.writeUInt32LE(RATE, 24)
header.writeUInt32LE(RATE * 2, 28)
header.writeUInt16LE(2, 32)
header.writeUInt16LE(16, 34)
header.write('data', 36)
header.writeUInt32LE(samples.byteLength, 40)
writeFileSync('assets/alarm.wav', Buffer.concat([header, Buffer.from(samples.buffer)]))
