import type { OAuthAuditEntry, OAuthClientInput } from '../account/oauthClients';
import type { OAuthScope } from '../account/oauthScopes';
import type { Json } from '../base/json';
import { clientOf } from './client';
import { del, get, list, nothing, path, post, put, query } from './operation';

/** An outside app's access to the account. */
export interface OAuthGrant {
  client_id: string;
  name: string;
  created_at: number;
  last_used_at?: number | null;
  scopes: Pick<OAuthScope, 'id' | 'title' | 'sensitive'>[];
}

export interface ConsentInfo {
  /** `owner` is the developer's user id. */
  client: { name: string; owner: string; verified_owner: boolean };
}

interface ConsentReply {
  /** Where the browser goes next. */
  redirect?: string;
  /** The person's guardian must approve first. */
  needs_guardian?: boolean;
  error?: string;
}

/** Status 202 means that the decision was accepted but is pending, with the reason as `error`. */
const decision = ({ redirect, needs_guardian, error }: ConsentReply, status: number): ConsentReply => ({
  redirect,
  needs_guardian,
  ...(status === 202 && { error }),
});

/** The reply with its HTTP status, which alone tells "accepted" from "done". */
const withStatus = <T extends object>(reply: T, status: number) => ({ ...reply, _status: status });

const operations = {
  /** `request` is the query of the authorization request. */
  consentInfo: (request: string) => get(`/v1/oauth/consent?${request}`, withStatus<ConsentInfo>),
  decide: (request: string, approve: boolean, channels?: string[]) =>
    post('/v1/oauth/consent', { query: request, approve, channels }, decision),

  grants: () => get('/v1/me/oauth-grants', list<OAuthGrant>('grants')),
  revokeGrant: (client: string) => del(path`/v1/me/oauth-grants/${client}`, nothing),

  clients: () => get('/v1/developer/clients', withStatus<Json>),
  createClient: (input: OAuthClientInput) => post('/v1/developer/clients', input, withStatus<Json>),
  updateClient: (client: string, input: OAuthClientInput) =>
    put(path`/v1/developer/clients/${client}`, input, withStatus<Json>),
  deleteClient: (client: string) => del(path`/v1/developer/clients/${client}`, nothing),
  rotateSecret: (client: string) => post(path`/v1/developer/clients/${client}/secret`, undefined, withStatus<Json>),
  clientAudit: (client: string) => get(path`/v1/developer/clients/${client}/audit`, list<OAuthAuditEntry>('audit')),

  operClients: (status?: string) => get(`/v1/oper/oauth/clients${query({ status })}`, withStatus<Json>),
  operReviewClient: (client: string, review: object) =>
    post(path`/v1/oper/oauth/clients/${client}/review`, review, withStatus<Json>),
};

/**
 * The product API as an OAuth provider: consent, the account's grants, and the apps of developers. All but the grants
 * is dormant: no screen asks for consent yet.
 */
export class OAuthApi extends clientOf(operations) {}
