export { BrowserScreen as default } from '@/components/shell/frame/BrowserScreen';
