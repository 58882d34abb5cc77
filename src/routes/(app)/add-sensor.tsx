export { AddSensor as default } from '@/features/hubs/sensor/add/add-sensor'
