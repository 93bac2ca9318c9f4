/*
 * Builds the message content that shares a place or a person, and reads it back from content that
 * others may have written. Each message carries a readable body next to a structured field, from
 * which the place or person is read; only a place's label is taken from the body. Both directions
 * apply the same checks and length limits, and null stands for anything that can't be shared or
 * read.
 */
import { type Json, record, shortText, text } from '../../base/json';
import { cut } from '../../base/strings';
import { CONTACT_FIELD } from '../eventTypes';
import type { SharedContact, SharedLocation } from '../records';

export const LOCATION_MSGTYPE = 'm.location';

const LABEL_MAX = 120;
const MAP = 'https://www.openstreetmap.org/';

type Point = Pick<SharedLocation, 'lat' | 'lon'>;

/**
 * NaN fails both comparisons, so unreadable numbers are refused here as well.
 */
const isOnEarth = ({ lat, lon }: Point): boolean => Math.abs(lat) <= 90 && Math.abs(lon) <= 180;

export const coords = (lat: number, lon: number): string => `${lat.toFixed(5)}, ${lon.toFixed(5)}`;

/** "geo:-23.55052,-46.633309;u=12" */
export function geoUri(lat: number, lon: number, accuracy = Number.NaN): string {
  // Going back through `Number` drops trailing zeros: -1.1 gives "-1.100000" and then -1.1. The
  // smallest step, 0.000001, still prints without an exponent, which `decimal` wouldn't read.
  const rounded = (degrees: number) => Number(degrees.toFixed(6));
  // The default NaN isn't `>= 0`, so a missing accuracy leaves out the `u` parameter.
  return `geo:${rounded(lat)},${rounded(lon)}${accuracy >= 0 ? `;u=${Math.round(accuracy)}` : ''}`;
}

/** The message that shares a place; null when there is no such point. */
export function locationContent(lat: number, lon: number, label = '', accuracy?: number) {
  if (!isOnEarth({ lat, lon })) return null;
  const name = shortText(label, LABEL_MAX);
  const point = coords(lat, lon);
  return {
    msgtype: LOCATION_MSGTYPE,
    body: `Localização: ${name ? `${name} (${point})` : point}`,
    geo_uri: geoUri(lat, lon, accuracy),
  };
}

export const mapUrl = ({ lat, lon }: Point): string => `${MAP}?mlat=${lat}&mlon=${lon}#map=16/${lat}/${lon}`;

/**
 * Stricter than `Number`, which would turn an empty string into 0 and so make a place out of
 * "geo:,".
 */
const decimal = (value = ''): number => (/^-?\d+(?:\.\d+)?$/.test(value) ? Number(value) : Number.NaN);

/** Reads "geo:-23.55,-46.63;u=12"; null when it names no point on earth. */
export function parseGeoUri(uri: string): Pick<SharedLocation, 'lat' | 'lon' | 'accuracy'> | null {
  // Without a match `point` is empty, `lon` stays undefined and the result is null, as it is for
  // "geo:1". A third coordinate is ignored.
  const [, point = '', parameters = ''] = /^geo:([^;?]+)((?:;[^;?]+)*)$/i.exec(uri.trim()) ?? [];
  const [lat, lon] = point.split(',').map(decimal) as [number, number?];
  if (lon === undefined || !isOnEarth({ lat, lon })) return null;
  const radius = decimal(/;u=([^;]+)/i.exec(parameters)?.[1]);
  return { lat, lon, ...(radius >= 0 && { accuracy: Math.round(radius) }) };
}

/** The place that a message shares. Its label stands in the body, between a word for it and the coordinates. */
export function parseLocation(content: Json): SharedLocation | null {
  const point = content.msgtype === LOCATION_MSGTYPE ? parseGeoUri(text(content.geo_uri)) : null;
  if (!point) return null;
  const words = /^Localização: (.*)$/s.exec(text(content.body))?.[1] ?? '';
  // "Praça da Sé (0.00000, 180.00000)" leaves "Praça da Sé". Without a label the coordinates stand
  // there bare and stay, so the next line drops whatever has only digits and punctuation; a label
  // such as "123" is lost that way too.
  const label = words.replace(/ \([\d\s.,-]*\)$/, '');
  return { ...point, label: /^[\d\s.,-]*$/.test(label) ? '' : cut(label, LABEL_MAX) };
}

const NAME_MAX = 60;
const ABOUT_MAX = 140;
const USER_ID_MAX = 255;
const USER_ID = /^@[a-z\d._=/+-]+:[a-z\d.-]+(?::\d+)?$/i;

/** The person whom a message shares. */
export function parseContact(content: Json): SharedContact | null {
  const contact = record(content[CONTACT_FIELD]);
  const userId = shortText(contact.user_id, USER_ID_MAX);
  const name = shortText(contact.name, NAME_MAX);
  const vorla = shortText(contact.vorla, ABOUT_MAX);
  // A valid id and a name are required; an empty `vorla` is left out instead of failing the
  // contact.
  return USER_ID.test(userId) && name ? { userId, name, ...(vorla && { vorla }) } : null;
}

/** The message that shares a person; null for somebody who can't be shared. */
export function contactContent({ userId, name, vorla, invisible }: SharedContact & { invisible?: boolean }) {
  // Passes through the reader first, so that nothing is sent which `parseContact` would refuse,
  // and the name goes out trimmed and cut to 60.
  const shared = parseContact({ [CONTACT_FIELD]: { user_id: userId, name, vorla } });
  if (!shared || invisible) return null;
  return {
    msgtype: 'm.text',
    body: `Contato: ${shared.name} (${userId})`,
    [CONTACT_FIELD]: { user_id: userId, name: shared.name, vorla: shared.vorla },
  };
}
