/** The library is run only if it is this one: whoever holds its host could else run something of their own in the app. */
const SCRIPT = 'sha256-20nQCchB9co0qIjJZRGuk2/Z9VM+kNiyxNV1lvTlZBo='
const STYLES = 'sha256-p4NxAoJBhIIN+hmNHrzRCf9tD/miZyoHS5obTRR9BMY='

export interface MapPlace {
  lat: number
  lng: number
  /** In metres. */
  radius: number
}

interface MapOptions extends MapPlace {
  interactive: boolean
  accent: string
  background: string
  libraryUrl: string
  tilesUrl: string
  credit: string
}

/** As part of a script: no text may end the script that it stands in. */
const literal = (value: unknown) => JSON.stringify(value).replace(/</g, '\\u003c')

/** A page with a map, on which a circle shows the region around a point. */
export function mapPage({ libraryUrl, tilesUrl, credit, ...options }: MapOptions): string {
  const { lat, lng, radius, interactive, accent, background } = options
  const attribute = (text: string) => text.replace(/[&"<>]/g, sign => `&#${sign.charCodeAt(0)};`)
  return `<!doctype html><html><head><meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1,maximum-scale=1,user-scalable=no">
<link rel="stylesheet" crossorigin integrity="${STYLES}" href="${attribute(libraryUrl)}/leaflet.css">
<style>
html, body, #map { height: 100%; margin: 0; background: ${attribute(background)} }
.leaflet-control-attribution { font-size: 9px; opacity: .5 }
</style></head><body><div id="map"></div>
<script crossorigin integrity="${SCRIPT}" src="${attribute(libraryUrl)}/leaflet.js"></script>
<script>
const post = message => ReactNativeWebView.postMessage(JSON.stringify(message))
const at = [${lat}, ${lng}]
var map = L.map('map', { zoomControl: ${interactive} }).setView(at, 16)
L.tileLayer(${literal(`${tilesUrl}/{z}/{x}/{y}.png`)}, { maxZoom: 19, attribution: ${literal(credit)} }).addTo(map)
const color = ${literal(accent)}
const circle = L.circle(at, { radius: ${radius}, color, weight: 2, fillColor: color, fillOpacity: .12 }).addTo(map)
const point = L.divIcon({ className: '', iconSize: [24, 24], html:
  '<div style="width:18px;height:18px;border-radius:50%;border:3px solid #fff;box-shadow:0 1px 5px #0006;background:' + color + '"></div>' })
const marker = L.marker(at, { draggable: ${interactive}, icon: point }).addTo(map)
function send({ lat, lng }) { circle.setLatLng([lat, lng]); post({ lat, lng }) }
if (${interactive}) {
  marker.on('dragend', () => send(marker.getLatLng()))
  map.on('click', ({ latlng }) => { marker.setLatLng(latlng); send(latlng) })
}
function setRadius(metres) { circle.setRadius(metres) }
function setCenter(lat, lng) { marker.setLatLng([lat, lng]); circle.setLatLng([lat, lng]); map.setView([lat, lng]) }
document.addEventListener('click', event => {
  const link = event.target.closest('a[href^="http"]')
  if (link) { event.preventDefault(); post({ open: link.href }) }
}, true)
</script></body></html>`
}

/**
 * Moves the map's point and circle, if the library was there. `map` is a `var` for this: to ask for a `const` that has got
 * no value is an error.
 */
export const moveMap = ({ lat, lng, radius }: MapPlace) =>
  `typeof setCenter === 'function' && typeof map !== 'undefined' && (setCenter(${lat}, ${lng}), setRadius(${radius}))`

/** What a message of the page tells: a point that somebody has picked, or a website that they want to see. */
export function readMapMessage(text: string): { lat: number; lng: number } | { open: string } | undefined {
  try {
    const { lat, lng, open } = JSON.parse(text)
    if (typeof open === 'string' && /^https?:\/\//.test(open)) return { open }
    const isPlace =
      Number.isFinite(lat) && Number.isFinite(lng) && Math.abs(lat) <= 90 && Math.abs(lng) <= 180
    return isPlace ? { lat, lng } : undefined
  } catch {
    return undefined
  }
}
