import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Page } from '@playwright/test';
import { PAGE } from '../scripts/buildPage';

interface SourceMap {
  sources?: string[];
  sections?: { map: SourceMap }[];
}

const sourcesOf = ({ sources = [], sections = [] }: SourceMap): string[] => [
  ...sources,
  ...sections.flatMap(({ map }) => sourcesOf(map)),
];

/** Watches the script that the page loads: its compressed size in KB, and by its source maps its source files. */
export function watchScripts(page: Page): () => { size: number; sources: string[] } {
  const files: string[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith('.js')) files.push(join(PAGE, new URL(request.url()).pathname));
  });
  return () => ({
    size: files.reduce((sum, file) => sum + gzipSync(readFileSync(file)).length / 1024, 0),
    sources: files.flatMap((file) => sourcesOf(JSON.parse(readFileSync(`${file}.map`, 'utf8')))),
  });
}
