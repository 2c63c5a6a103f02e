export { CertificateScreen as default } from '@/components/publishing/courses/CertificateScreen';
