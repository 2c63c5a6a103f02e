/*
 * Hands out addresses with a signed token for one file and one use, and answers the requests that
 * follow them. Rights are asked at different times: for reading, when the address is made; for
 * writing, the asker's claims travel in the token and are handed to `store` on upload. `signature`
 * and `signed` are the two ends of this and must agree on the claims `file` and `use`.
 */
import type { Context, Hono } from 'hono';
import { signToken, verifyToken } from '../access.ts';
import type { Claims } from '../database.ts';
import { ApiError, readBody } from '../http.ts';
import { asCaller, bucketOf, claimsOf, find, namesIn, place, type Storage } from './objects.ts';
import { serve } from './serve.ts';
import { store } from './upload.ts';

const SIGNED_UPLOAD_SECONDS = 7200;
const MOST_SIGNED = 100;

/**
 * Between one second and ten years; a missing or unreadable value becomes 1.
 */
const seconds = (value: unknown) => Math.max(1, Math.min(Number(value) || 0, 10 * 365 * 86_400));

/** Addresses that carry their own right to read or write one file: handing them out, and following them. */
export function addSignedAddresses(app: Hono, storage: Storage) {
  const { database, keys, files } = storage;
  // Of its own: a signed address must not pass for somebody's sign-in.
  const addressSecret = `${keys.tokenSecret} addresses`;

  // The token must name exactly the file in the path and the same use, so one for reading can't
  // write, nor open a neighbouring file. Every failure gives the same answer.
  const signed = (context: Context, use: string) => {
    const { bucket, name } = place(context);
    let claims: Claims = {};
    try {
      claims = verifyToken(context.req.query('token') ?? '', addressSecret);
    } catch {
      // Without claims it is refused below.
    }
    if (claims.file !== `${bucket}/${name}` || claims.use !== use) {
      throw new ApiError(400, 'InvalidJWT', 'The address has run out or is not valid');
    }
    return { bucket, name, claims };
  };
  // `exp` counts in seconds, `Date.now()` in milliseconds. `more` is spread last, so a key of the
  // same name in it would replace `file`, `use` or `exp`.
  const signature = (file: string, use: string, seconds: number, more: Claims = {}) =>
    signToken({ file, use, exp: Math.floor(Date.now() / 1000) + seconds, ...more }, addressSecret);

  // Looks the row up without the caller's claims, since `signedAddress` has already found it with
  // the rights of whoever asked for the address.
  app.on(['GET', 'HEAD'], ['/object/sign/:bucket/*', '/render/image/sign/:bucket/*'], async (context) => {
    const { bucket, name } = signed(context, 'read');
    return serve(context, files, await find(database, bucket, name));
  });
  app.put('/object/upload/sign/:bucket/*', async (context) => {
    const { claims } = signed(context, 'write');
    // The upload counts as done by the person who asked for the address, whoever sends it; null if
    // they had no claims.
    const writer = claims.writer as Claims | null;
    return context.json(await store(storage, context, writer, claims.replace ? 'either' : 'add'));
  });

  // With the rights of the person asking.
  app.post('/object/upload/sign/:bucket/*', async (context) => {
    const { bucket, name } = place(context);
    // Only makes sure that the bucket exists. No policy on writing is asked at this point.
    await bucketOf(database, bucket);
    const claims = claimsOf(context, keys);
    const key = `${bucket}/${name}`;
    const replace = context.req.header('x-upsert') === 'true';
    const token = signature(key, 'write', SIGNED_UPLOAD_SECONDS, { replace, writer: claims });
    // Encoded part by part, so that the slashes between folders stay slashes and `place` reads the
    // same name back.
    const path = key.split('/').map(encodeURIComponent).join('/');
    return context.json({ url: `/object/upload/sign/${path}?token=${token}`, token });
  });
  const signedAddress = async (claims: Claims | null, bucket: string, name: string, expiresIn: unknown) => {
    // The result isn't needed: this throws if the caller can't see the file, and then no address
    // is signed.
    await asCaller(database, claims, (queries) => find(queries, bucket, name));
    const path = [bucket, ...name.split('/')].map(encodeURIComponent).join('/');
    return `/object/sign/${path}?token=${signature(`${bucket}/${name}`, 'read', seconds(expiresIn))}`;
  };
  app.post('/object/sign/:bucket', async (context) => {
    const claims = claimsOf(context, keys);
    if (!claims) throw new ApiError(403, 'Unauthorized', 'Sign in first');
    const { paths, expiresIn } = await readBody(context.req.raw);
    const bucket = context.req.param('bucket');
    const answers = [];
    // One failing path gets a null address and an error text of its own, while the others go on.
    // The answers keep the order of the paths.
    for (const path of namesIn(paths, MOST_SIGNED)) {
      const signedURL = await signedAddress(claims, bucket, path, expiresIn).catch(() => null);
      const error = signedURL ? null : 'Either the object does not exist or you do not have access to it';
      answers.push({ path, signedURL, error });
    }
    return context.json(answers);
  });
  app.post('/object/sign/:bucket/*', async (context) => {
    const { bucket, name } = place(context);
    const { expiresIn } = await readBody(context.req.raw);
    return context.json({ signedURL: await signedAddress(claimsOf(context, keys), bucket, name, expiresIn) });
  });
}
