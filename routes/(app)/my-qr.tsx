export { MyQrScreen as default } from '@/components/people/qr/MyQrScreen';
