export { SensorScreen as default } from '@/features/hubs/sensor/sensor-screen'
