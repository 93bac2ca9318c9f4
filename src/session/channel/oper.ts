import type { ProductApi } from '../../api/ProductApi';
import { number, record } from '../../base/json';
import type { ChatSession } from '../ChatSession';

/** The API through which a global operator does what takes a level that they lack in the room; nothing for others. */
const operApi = (session: ChatSession, roomId: string, needed: number): ProductApi | undefined =>
  (session.oper && session.levelIn(roomId, session.userId) < needed && session.product) || undefined;

export const operApiToWrite = (session: ChatSession, roomId: string, type: string): ProductApi | undefined =>
  operApi(session, roomId, number(record(session.powerLevels(roomId).events)[type], session.levels(roomId).state));

export const operApiTo = (act: 'kick' | 'ban', session: ChatSession, roomId: string, userId: string) =>
  operApi(session, roomId, Math.max(session.levels(roomId)[act], session.levelIn(roomId, userId) + 1));
