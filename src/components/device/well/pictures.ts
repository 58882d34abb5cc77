import type { ImageSource } from 'expo-image'
import { artFamily } from '@/model/doors/places'
import type { Endpoint } from '@/model/records/endpoint'

const PICTURES = {
  light: {
    door: require('../../../../assets/images/art/e3-door.webp'),
    garage: require('../../../../assets/images/art/e3-garage.webp'),
    car: require('../../../../assets/images/art/e3-car.webp'),
    ac: require('../../../../assets/images/art/e3-ac.webp'),
  },
  dark: {
    door: require('../../../../assets/images/art/e3d-door.webp'),
    garage: require('../../../../assets/images/art/e3d-garage.webp'),
    car: require('../../../../assets/images/art/e3d-car.webp'),
    ac: require('../../../../assets/images/art/e3d-ac.webp'),
  },
} satisfies Record<string, Record<ReturnType<typeof artFamily>, number>>

type Pictured = Pick<Endpoint, 'kind' | 'place' | 'imageUrl'> & { action?: number }

/** The endpoint's own photo, else the app's picture of its kind in the current look. */
export const artFor = (endpoint: Pictured, dark: boolean): ImageSource | number =>
  endpoint.imageUrl ? { uri: endpoint.imageUrl } : PICTURES[dark ? 'dark' : 'light'][artFamily(endpoint)]
