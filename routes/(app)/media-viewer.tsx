export { MediaViewerScreen as default } from '@/components/message/media/MediaViewerScreen';
