/*
 * Turns family events into inbox notices: a new request goes to each linked guardian, a decision
 * or a removed approval to the dependent. Request notices get their id from the request, and that
 * id is how they are found again, to be taken back or dropped from one guardian's list. The family
 * itself is only read here.
 */
import type { ActivityEntry, FamilyRequest } from '../../../src/api/family';
import type { InboxNotice } from '../../../src/notify/inboxItems';
import { requestName, requestTitle, titleNamesBoth } from '../../../src/safety/familyRequests';
import { activityText } from '../../../src/safety/familyTexts';
import { localpart } from '../../../src/text/nick';
import { takeBack, tell } from '../notify/pushes';
import type { Account, Product } from '../product';
import type { Family } from './family';

/**
 * Request 7 gives `familia-7` every time, so the notice id needn't be stored.
 */
const noticeOf = ({ id }: FamilyRequest) => ({ id: `familia-${id}`, app_id: 'familia' });

export function tellGuardians(product: Product, { guardians }: Family, notice: InboxNotice): void {
  for (const guardian of guardians) tell(product, product.account(guardian), notice);
}

export function tellRequest(product: Product, family: Family, request: FamilyRequest): void {
  const dependent = localpart(family.user);
  const about = requestTitle(request, requestName(request, localpart), dependent);
  const title = titleNamesBoth(request) ? about : `${dependent}: ${about}`;
  const body = 'Aprove ou recuse em Você › Menu › Família.';
  tellGuardians(product, family, { ...noticeOf(request), title, body, at: request.created_at });
}

/** The guardians have nothing to decide any more. */
export const takeRequestBack = (product: Product, request: FamilyRequest): void =>
  takeBack(product, noticeOf(request).id);

/** Tells the dependent. */
export function tellDecision(product: Product, { user }: Family, request: FamilyRequest, entry: ActivityEntry): void {
  // Comes before `tell`: the dependent's notice reuses this id, and `takeBack` gets no account to
  // tell the two apart.
  takeRequestBack(product, request);
  const [notice, body] = [noticeOf(request), 'Seu responsável respondeu a este pedido.'];
  tell(product, product.account(user), { ...notice, title: activityText(entry, localpart), body, at: entry.at });
}

/** Tells the dependent that an approval was taken away. */
export function tellRemoval(product: Product, { user }: Family, entry: ActivityEntry): void {
  // The time keeps a second removal of the same target from sharing the first one's id.
  const id = `removido-${entry.target}-${entry.at}`;
  tell(product, product.account(user), { id, app_id: 'familia', title: activityText(entry, localpart), at: entry.at });
}

/** A guardian who is unlinked has nothing to decide any more. */
export function forgetRequests(guardian: Account, { requests }: Family): void {
  // Covers decided requests as well as pending ones; the guardian's other notices stay.
  const ids = new Set(requests.map((request) => noticeOf(request).id));
  guardian.notices = guardian.notices.filter(({ id }) => !ids.has(id));
}
