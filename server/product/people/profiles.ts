import { type Context, Hono } from 'hono';
import type { Checked } from '../../../src/base/checked';
import { isRecord, isText, type Json } from '../../../src/base/json';
import { checkExtras, EMPTY_EXTRAS, type ProfileExtras } from '../../../src/people/extras';
import { checkBio, EMPTY_BIO, type ProfileBio } from '../../../src/people/profile';
import { saved } from '../../saved';
import type { Account, Product } from '../product';
import { body, type Env, knownAccount, Refusal } from '../request';
import { mayKnow } from './people';

export const profileOf = saved('profile', (_: Account) => ({ bio: EMPTY_BIO, extras: EMPTY_EXTRAS }));

/** Unwraps the result of one of the app's validators; its error becomes the refusal of the request. */
export function passed<T>(checked: Checked<T>): T {
  if (!checked.ok) throw new Refusal(400, checked.error);
  return checked.value;
}

const areTexts = (value: unknown) => Array.isArray(value) && value.every(isText);

// A record is replaced whole: one of another shape would erase what is stored.
const isBio = (sent: Json): sent is Json & ProfileBio =>
  isRecord(sent.social) && areTexts([sent.vorla, sent.link, ...Object.values(sent.social)]);

const isExtras = (sent: Json): sent is Json & ProfileExtras =>
  isRecord(sent.mood) &&
  [[sent.cover, sent.mood.emoji, sent.mood.text, sent.default_tab], sent.top_friends, sent.interests, sent.tabs].every(
    areTexts,
  );

const MALFORMED = 'estes dados não são de um perfil';

/** Bios, and how people decorate their profiles. */
export function profiles(product: Product): Hono<Env> {
  /** Who is blocked, or may not know the person, sees a blank profile. */
  const seen = async (c: Context<Env>) => {
    const owner = await knownAccount(product, c.req.param('user') ?? '');
    const isOpen = !owner.blocks.has(c.var.me.userId) && mayKnow(product, c.var.me, owner);
    return isOpen ? profileOf(owner) : { bio: EMPTY_BIO, extras: EMPTY_EXTRAS };
  };

  return new Hono<Env>()
    .get('/v1/users/:user/profile', async (c) => c.json((await seen(c)).bio))
    .get('/v1/users/:user/extras', async (c) => c.json((await seen(c)).extras))
    .put('/v1/me/profile', async (c) => {
      const sent = await body(c);
      if (!isBio(sent)) throw new Refusal(400, MALFORMED);
      const profile = profileOf(c.var.me);
      profile.bio = passed(checkBio(sent));
      return c.json(profile.bio);
    })
    .put('/v1/me/extras', async (c) => {
      const { me } = c.var;
      const sent = await body(c);
      if (!isExtras(sent)) throw new Refusal(400, MALFORMED);
      const [profile, extras] = [profileOf(me), passed(checkExtras(sent))];
      // A featured friend stays after the friendship has ended, until the owner takes them out.
      if (!extras.top_friends.every((id) => me.friends.has(id) || profile.extras.top_friends.includes(id)))
        throw new Refusal(400, 'só amigos podem ficar em destaque');
      profile.extras = extras;
      return c.json(extras);
    });
}
