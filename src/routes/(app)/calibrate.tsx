export { Calibrate as default } from '@/features/account/calibration/calibrate'
