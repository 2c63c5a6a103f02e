export { WriteIssue as default } from '@/components/publishing/newsletters/WriteIssue';
