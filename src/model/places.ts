export type EndpointPlace = 'building' | 'home' | 'parking' | 'shop' | 'window'
