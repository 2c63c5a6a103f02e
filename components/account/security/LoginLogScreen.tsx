/*
 * Shows the account's sign-ins page by page, each with its device, time and app version. usePages
 * asks for a page with the last row it holds, and that row's time becomes the cursor for older
 * entries.
 */
import { LoadedList } from '@/components/ui/load/LoadedList';
import { usePages } from '@/components/ui/load/usePages';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { unwrap } from '@/lib/backend/result';
import { formatInboxTime } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import { LOGIN_LOG_PAGE_SIZE, type LoginLogRow, listLoginLog } from '@/queries/account/loginLog';

export function LoginLogScreen() {
  const me = useMyUserId()!;
  // The first page has no last row, so before is undefined. After that, a last row from 10:00 asks
  // for entries before 10:00.
  const logins = usePages(
    ['loginLog'],
    (last?: LoginLogRow) => unwrap(listLoginLog(me, { before: last?.occurred_at })),
    LOGIN_LOG_PAGE_SIZE,
  );
  return (
    <Screen>
      <LoadedList
        load={logins}
        failure="Could not load your login activity"
        empty={{ icon: 'time-outline', title: 'No login activity yet' }}
        row={(row: LoginLogRow) => <LoginRow row={row} />}
      />
    </Screen>
  );
}

/**
 * Only "web" gets the desktop icon. A missing version is filtered out with its separator, so the
 * subtitle is the time alone and not the time with a trailing dot.
 */
const LoginRow = ({ row }: { row: LoginLogRow }) => (
  <Row
    icon={row.platform === 'web' ? 'desktop-outline' : 'phone-portrait-outline'}
    title={row.device_label || 'Device'}
    subtitle={[formatInboxTime(row.occurred_at), row.app_version && `v${row.app_version}`]
      .filter(Boolean)
      .join(' · ')}
  />
);
