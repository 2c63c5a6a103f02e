export { ScanQrScreen as default } from '@/components/people/qr/ScanQrScreen';
