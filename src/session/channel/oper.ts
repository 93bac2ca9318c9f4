import type { ProductApi } from '../../api/ProductApi';
import { number, record } from '../../base/json';
import type { ChatSession } from '../ChatSession';

/**
 * The product API, for a global operator whose power level in the room is too low to act through Matrix; else
 * undefined.
 */
const operApi = (session: ChatSession, roomId: string, needed: number): ProductApi | undefined =>
  (session.oper && session.levelIn(roomId, session.userId) < needed && session.product) || undefined;

export const operApiToWrite = (session: ChatSession, roomId: string, type: string): ProductApi | undefined =>
  operApi(session, roomId, number(record(session.powerLevels(roomId).events)[type], session.levels(roomId).state));

export const operApiTo = (act: 'kick' | 'ban', session: ChatSession, roomId: string, userId: string) =>
  operApi(session, roomId, Math.max(session.levels(roomId)[act], session.levelIn(roomId, userId) + 1));
