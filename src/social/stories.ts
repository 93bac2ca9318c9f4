/** Callers pick them by their place. */
export const STORY_COLORS = ['#111111', '#ffffff', '#ffc800', '#e5484d', '#4f5bd5', '#2f855a'] as const;

export const STORY_FONTS = [
  { id: 'moderna', label: 'Moderna', css: "600 1em 'Inter', system-ui, sans-serif" },
  { id: 'classica', label: 'Clássica', css: "italic 500 1em Georgia, 'Times New Roman', serif" },
  { id: 'maquina', label: 'Máquina', css: "500 1em 'JetBrains Mono', ui-monospace, monospace" },
  { id: 'neon', label: 'Neon', css: "700 1em 'Space Grotesk', system-ui, sans-serif" },
] as const;

export type StoryFont = (typeof STORY_FONTS)[number]['id'];
