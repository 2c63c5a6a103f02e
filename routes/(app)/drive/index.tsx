export { DriveScreen as default } from '@/components/workspace/drive/DriveScreen';
