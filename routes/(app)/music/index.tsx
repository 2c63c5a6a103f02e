export { MusicScreen as default } from '@/components/everyday/music/MusicScreen';
