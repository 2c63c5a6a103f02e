import { peekMyUserId } from '@/lib/user/session';
import { uuid } from '@/platform/random';

/** An id for a new row. It ends like its maker's own, which is how the backend knows that it is nobody else's. */
export const newId = () => uuid().slice(0, 24) + (peekMyUserId() ?? uuid()).slice(24);
