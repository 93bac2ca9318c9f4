/*
 * Fills in profiles, follows and walls from two tables written with nicks, which are turned into
 * user ids on the way. The profile texts pass through the same checks as the app's own data types
 * before they are stored. Wall settings for the two friends are set before the scraps are added,
 * and each scrap is dated back from the product's clock.
 */
import { HOUR } from '../../src/base/calendar';
import { accepted } from '../../src/base/checked';
import { checkExtras, EMPTY_EXTRAS, type ProfileExtras } from '../../src/people/extras';
import { checkBio, type ProfileBio } from '../../src/people/profile';
import { profileOf } from '../product/people/profiles';
import { addScrap, wallOf } from '../product/people/scraps';
import type { Demo } from './rooms';

/** People are given by nick, not by user id. */
type Profile = Partial<ProfileBio & ProfileExtras> & { followers: string };

/**
 * Keyed by the owner's nick. Followers are nicks with exactly one space between them, since the
 * string is split on single spaces and a double one would yield an empty nick.
 */
const PROFILES: Record<string, Profile> = {
  marina: {
    vorla: 'Ilustradora em Floripa. Pedalo cedo, cozinho tarde e coleciono pores do sol.',
    link: 'marina.example/desenhos',
    social: { instagram: '@marina.exemplo.vorla', behance: 'marina-exemplo-vorla' },
    cover: 'pordosol',
    mood: { emoji: '☕', text: 'no segundo café' },
    top_friends: ['duda', 'rafael', 'caio'],
    interests: ['ilustração', 'bicicleta', 'café', 'praia'],
    followers: 'rafael duda caio nina luiza gabi yara',
  },
  rafael: {
    vorla: 'Programador de dia, padeiro de fim de semana. Mineiro, uai.',
    link: 'rafael.example',
    social: { github: 'rafael-exemplo-vorla' },
    cover: 'oceano',
    mood: { emoji: '🎧', text: 'samba no fone' },
    top_friends: ['marina', 'caio'],
    interests: ['pão de queijo', 'vinho', 'código aberto'],
    followers: 'marina caio leo tiago',
  },
  duda: {
    vorla: 'Fotografo o que ninguém repara. Aceito convites para trilha e bolo.',
    cover: 'aurora',
    mood: { emoji: '🥳', text: 'semana de aniversário!' },
    top_friends: ['marina', 'rafael'],
    interests: ['fotografia', 'trilhas'],
    tabs: ['fotos', 'publicacoes', 'scraps'],
    default_tab: 'fotos',
    followers: 'marina rafael bia camila pedro',
  },
  caio: {
    vorla: 'Eu levo o café.',
    cover: 'floresta',
    mood: { emoji: '🤔', text: 'pensando no próximo lance' },
    top_friends: ['rafael', 'marina'],
    interests: ['xadrez', 'acampamento'],
    followers: 'rafael leo joao',
  },
};

/** The oldest first. */
const SCRAPS: [owner: string, author: string, hoursAgo: number, body: string, waits?: true][] = [
  ['marina', 'rafael', 120, 'Passando pra dizer que o desenho já está na parede da sala. Ficou lindo!'],
  ['duda', 'marina', 70, 'Suas fotos da trilha ficaram demais 💛'],
  ['caio', 'rafael', 52, 'Quero revanche na quinta.'],
  ['rafael', 'caio', 50, 'Só se tiver pão de queijo.'],
  ['marina', 'duda', 26, 'Saudade! Sábado tem café, né? ☕'],
  ['rafael', 'marina', 20, 'O melhor padeiro que eu conheço 🥖'],
  ['marina', 'caio', 2, 'Achei a sua caneca na minha mochila. Aceito resgate em bolo.', true],
];

/** Bios, covers, followers and walls of the two accounts and their friends. */
export function demoProfiles({ product }: Demo): void {
  const id = (nick: string) => product.userId(nick);
  const account = (nick: string) => product.account(id(nick));
  // Followers and top friends are taken out because they need their nicks translated. The rest,
  // told, holds the fields of both bio and extras and is handed to both checks.
  for (const [nick, { followers, top_friends = [], ...told }] of Object.entries(PROFILES)) {
    // Extras start from the empty set, so a profile may leave fields out, as marina does with
    // tabs. The translated top friends come last, to put user ids where the check expects them.
    Object.assign(profileOf(account(nick)), {
      bio: accepted(checkBio(told)),
      extras: accepted(checkExtras({ ...EMPTY_EXTRAS, ...told, top_friends: top_friends.map(id) })),
    });
    // A follow is stored with the follower, not the followed: "rafael" in marina's list adds
    // marina to the people rafael follows. Being a set, it takes a follow that already exists
    // without doubling it.
    for (const follower of followers.split(' ')) account(follower).following.add(id(nick));
  }
  // Nobody signs in as these two to approve scraps.
  for (const nick of ['duda', 'caio']) wallOf(account(nick)).settings = { who: 'friends', auto_friends: true };
  // The last entry alone sets waits, so marina has one scrap, two hours old, left to approve; for
  // the others waits is undefined and they go up approved.
  for (const [owner, author, hoursAgo, body, waits] of SCRAPS) {
    // Hours may exceed a day: 120 puts the first scrap five days back.
    const created = product.clock.now() - hoursAgo * HOUR;
    addScrap(product, { owner: id(owner), author: id(author), body, created, approved: !waits });
  }
}
