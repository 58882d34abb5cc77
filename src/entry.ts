// What the phone must find when it starts the app without a screen stands before the router.
import './services/arrival/home-geofence'
import 'expo-router/entry'
