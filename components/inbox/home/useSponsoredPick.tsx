import { useEffect, useState } from 'react';
import { SponsoredAdCard } from '@/components/commerce/ads/SponsoredAdCard';
import { useLatest } from '@/lib/async/latest';
import { type AdRow, listLiveAds } from '@/queries/commerce/ads';
import { getUsersByIds, type UserBrief } from '@/queries/people/people';

/** Until the app is started again. */
let isDismissed = false;

/** One of the ads that run now, by chance; nothing without any, or once somebody wanted none. */
export function useSponsoredPick(me: string) {
  const requests = useLatest();
  const [pick, setPick] = useState<{ ad: AdRow; owner: UserBrief | null } | null>(null);

  useEffect(() => {
    if (!me || isDismissed) return;
    const isLatest = requests.start();
    // When they cannot be read, the list shows no ad.
    (async () => {
      const ads = (await listLiveAds()).filter((ad) => ad.owner_id !== me);
      const ad = ads[Math.floor(Math.random() * ads.length)];
      if (!ad || !isLatest()) return;
      const owners = await getUsersByIds([ad.owner_id]).catch(() => null);
      if (isLatest()) setPick({ ad, owner: owners?.[ad.owner_id] ?? null });
    })().catch(() => {});
  }, [me, requests]);

  return (
    pick && (
      <SponsoredAdCard
        compact
        {...pick}
        onDismiss={() => {
          isDismissed = true;
          setPick(null);
        }}
      />
    )
  );
}
