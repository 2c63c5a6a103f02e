export { IssueScreen as default } from '@/components/publishing/newsletters/IssueScreen';
