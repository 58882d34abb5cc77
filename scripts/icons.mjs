/**
 * Cuts the icons that the app draws out of two full icon fonts, which are a hundred times as large.
 * A new icon: add its name here, then `npm run icons`.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import subsetFont from 'subset-font'

const ionicons = `
  add add-circle-outline alarm alarm-outline albums-outline alert-circle alert-circle-outline apps-outline
  archive-outline arrow-back arrow-down arrow-down-circle arrow-forward arrow-redo-outline arrow-undo-outline
  arrow-up arrow-up-circle arrow-up-circle-outline at-outline
  backspace-outline ban-outline bar-chart-outline battery-charging-outline battery-dead-outline
  battery-full-outline battery-half-outline bluetooth bluetooth-outline bug-outline build-outline
  business-outline
  calendar calendar-outline call call-outline camera-outline car car-outline car-sport-outline card-outline
  caret-down caret-up chatbox-outline chatbubble-ellipses-outline checkbox checkbox-outline checkmark checkmark-circle
  checkmark-circle-outline checkmark-done-outline chevron-back chevron-down chevron-forward chevron-up close
  close-circle close-circle-outline cloud-done-outline cloud-download-outline cloud-offline
  cloud-offline-outline cloud-outline color-palette-outline construct-outline contract copy-outline
  create-outline cube-outline
  document-text-outline download-outline
  ellipse-outline ellipsis-horizontal ellipsis-vertical enter enter-outline exit exit-outline expand-outline
  eye-off-outline eye-outline
  finger-print finger-print-outline flag-outline flash flash-off-outline flash-outline flask-outline
  git-merge-outline globe-outline grid grid-outline
  hand-left hand-left-outline hardware-chip-outline help-circle-outline home home-outline hourglass-outline
  image-outline information-circle information-circle-outline
  key key-outline keypad keypad-outline
  language-outline layers-outline leaf-outline link-outline list list-outline location location-outline
  lock-closed lock-closed-outline lock-open lock-open-outline log-in log-in-outline log-out log-out-outline
  mail-outline map-outline megaphone-outline menu-outline moon-outline
  navigate navigate-outline notifications notifications-off-outline notifications-outline
  open-outline options options-outline
  paper-plane-outline pause pause-circle-outline pencil-outline people people-outline person person-add-outline
  person-circle-outline person-outline person-remove-outline phone-portrait-outline pin-outline play
  play-circle-outline power power-outline pricetag-outline pulse pulse-outline
  qr-code-outline
  radio-button-off radio-button-on radio-outline refresh refresh-outline reload-outline remove
  remove-circle-outline reorder-three repeat-outline resize resize-outline rocket-outline
  save-outline scan-outline search-outline send-outline server-outline settings settings-outline share-outline
  share-social-outline shield-checkmark shield-checkmark-outline shield-outline snow-outline sparkles-outline
  speedometer-outline square-outline star star-outline stop stop-circle stop-circle-outline storefront-outline sunny-outline
  swap-horizontal swap-vertical sync sync-outline
  thermometer-outline time time-outline timer-outline today-outline trash trash-outline
  unlink-outline volume-high-outline walk-outline warning warning-outline water-outline wifi wifi-outline
`

const materialIcons = `
  wifi-strength-1 wifi-strength-2 wifi-strength-3 wifi-strength-4
  wifi-strength-1-lock wifi-strength-2-lock wifi-strength-3-lock wifi-strength-4-lock
  wifi-strength-outline wifi-strength-lock-outline wifi-plus gesture-tap wifi clock-outline
`

const vendor = new URL(
  '../node_modules/@expo/vector-icons/build/vendor/react-native-vector-icons/',
  import.meta.url,
)

async function cut(font, names, glyphFile) {
  const all = JSON.parse(readFileSync(new URL(`glyphmaps/${font}.json`, vendor), 'utf8'))
  const glyphs = Object.fromEntries(
    names
      .trim()
      .split(/\s+/)
      .map(name => {
        const codePoint = all[name]
        if (!codePoint) throw new Error(`${font} has no icon "${name}"`)
        return [name, codePoint]
      }),
  )
  const file = readFileSync(new URL(`Fonts/${font}.ttf`, vendor))
  const subset = await subsetFont(file, String.fromCodePoint(...Object.values(glyphs)), {
    targetFormat: 'truetype',
  })
  writeFileSync(new URL(`../assets/fonts/${font}-subset.ttf`, import.meta.url), subset)
  writeFileSync(new URL(`../src/ui/${glyphFile}`, import.meta.url), `${JSON.stringify(glyphs, null, 2)}\n`)
}

await cut('Ionicons', ionicons, 'ionicons-glyphs.json')
await cut('MaterialCommunityIcons', materialIcons, 'mci-glyphs.json')
