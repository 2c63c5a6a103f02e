/*
 * Shows a listing's reviews, and above them a form for a viewer who has bought it. The viewer's
 * own review, if there is one, fills the form and turns posting into updating. Saving and deleting
 * both reload the listing, so the list and the form are built again from what was stored.
 */
import { useState } from 'react';
import { trimmedOrNull } from '@/components/commerce/formText';
import { layout } from '@/components/commerce/layout';
import type { ListingProps } from '@/components/commerce/market/readListing';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Line } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Stars } from '@/components/ui/display/Stars';
import { Words } from '@/components/ui/display/Words';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { toast } from '@/components/ui/Toast';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { deleteReview, type ProductReviewRow, reviewProduct } from '@/queries/commerce/market';

/** What buyers say, and for one of them the form to say it. */
export function Reviews({ view, load }: ListingProps) {
  // For anyone but the seller, `sale` is their own purchase. So `!isMine && sale` below means that
  // this viewer bought the item.
  const { reviews, people, me, isMine, sale } = view;
  // Undefined until the viewer has written one. It is the very object from `reviews`, which is why
  // the list can find it with `===` and label it "You".
  const mine = reviews.find((review) => review.reviewer_id === me);
  // The form is keyed by the review's id, so it mounts afresh when a first review is posted or one
  // is deleted. Without the key, the stars and words of a deleted review would stay in the fields.
  return (
    <>
      {!isMine && sale && <ReviewForm key={mine?.id} mine={mine} view={view} load={load} />}
      <SectionLabel style={layout.heading}>Reviews</SectionLabel>
      {!reviews.length && (
        <Words kind="muted">
          No reviews yet. Buyers can review an item once the seller marks it as sold to them.
        </Words>
      )}
      {reviews.map((review) => {
        const author = people[review.reviewer_id];
        return (
          <Card key={review.id}>
            <Line>
              <Avatar url={author?.avatar_url} name={personName(author)} size={28} />
              <Words kind="title" numberOfLines={1} style={layout.share}>
                {review === mine ? 'You' : personName(author)}
              </Words>
              <Stars value={review.rating} />
            </Line>
            {!!review.body && <Words>{review.body}</Words>}
            <Words kind="caption">{formatInboxTime(review.created_at)}</Words>
          </Card>
        );
      })}
    </>
  );
}

function ReviewForm({ mine, view: { listing, me }, load }: ListingProps & { mine?: ProductReviewRow }) {
  const { write, busy } = useWrite();
  // Read from `mine` only on mounting; later changes to the same review do not reach the fields. 0
  // means no stars chosen yet, and the button stays disabled until there is at least 1.
  const [rating, setRating] = useState(mine?.rating ?? 0);
  const [body, setBody] = useState(mine?.body ?? '');

  async function saveReview() {
    // The same call serves a first review and a changed one. No review id is passed: the listing
    // and the user say which review is meant.
    const save = () => reviewProduct(listing.id, me, rating, trimmedOrNull(body));
    // The thanks come only when the write went through; otherwise the stars and words stay as they
    // are for another try.
    if (await write('Could not save your review', save, { reload: load }))
      toast('Thanks for your review', 'success');
  }

  // Words are optional but a star is not. Deleting needs the id of a stored review, so its button
  // appears only with `mine`, and it is disabled while either write runs.
  return (
    <>
      <SectionLabel style={layout.heading}>
        {mine ? 'Your review' : 'You bought this — review it'}
      </SectionLabel>
      <Stars value={rating} onChange={setRating} />
      <TextField
        multiline
        placeholder="How did it go? (optional)"
        maxLength={1000}
        value={body}
        onChangeText={setBody}
      />
      <Line>
        <Button
          label={mine ? 'Update review' : 'Post review'}
          disabled={rating < 1}
          busy={busy}
          onPress={saveReview}
          style={layout.share}
        />
        {mine && (
          <Button
            kind="danger"
            label="Delete"
            disabled={busy}
            onPress={() => write('Could not delete', () => deleteReview(mine.id), { reload: load })}
          />
        )}
      </Line>
    </>
  );
}
