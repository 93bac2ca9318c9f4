// Dormant: the form in which the staff publish a version of an app, which no screen shows yet.

/** What the staff can publish, and where it runs. */
export const RELEASE_APPS = [
  { id: 'desktop', label: 'Desktop' },
  { id: 'console', label: 'Painel de gestão (desktop)' },
  { id: 'mobile', label: 'Celular' },
] as const;

type ReleaseApp = (typeof RELEASE_APPS)[number]['id'];

const COMPUTERS = [
  'windows-x86_64',
  'windows-aarch64',
  'linux-x86_64',
  'linux-aarch64',
  'darwin-aarch64',
  'darwin-x86_64',
];

export const RELEASE_PLATAFORMAS: Record<ReleaseApp, string[]> = {
  desktop: COMPUTERS,
  console: COMPUTERS,
  mobile: ['android', 'ios'],
};

export interface ReleaseForm {
  app: ReleaseApp;
  plataforma: string;
  versao: string;
  tipo: 'ota' | 'binario';
  url: string;
  /** The signature of a package that the desktop app installs by itself. */
  assinatura: string;
}

export const isSemver = (text: string): boolean => /^v?\d+\.\d+\.\d+(-[\da-z.-]+)?(\+[\da-z.-]+)?$/i.test(text.trim());

/** The error message, empty for a release that can be published. */
export function releaseError({ app, plataforma, versao, tipo, url, assinatura }: ReleaseForm): string {
  const scripts = tipo === 'ota';
  if (!(Object.hasOwn(RELEASE_PLATAFORMAS, app) && RELEASE_PLATAFORMAS[app].includes(plataforma)))
    return 'escolha a plataforma';
  if (!isSemver(versao)) return 'versão no formato 1.2.3';
  if (!(app === 'mobile' && scripts) && !/^https:\/\/[^\s/]/.test(url.trim()))
    return 'a URL precisa começar com https://';
  return app !== 'mobile' && scripts && !assinatura.trim()
    ? 'atualização automática do desktop exige a assinatura (.sig)'
    : '';
}
