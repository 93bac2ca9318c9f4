/** Elements that may play without a click, once the page has had one: Safari wants them loaded during it. */
function spares<Player extends HTMLMediaElement>(count: number, make: () => Player) {
  const ready: Player[] = [];
  return {
    fill() {
      while (ready.length < count) {
        const player = make();
        player.load();
        ready.push(player);
      }
    },
    take: () => ready.pop() ?? make(),
  };
}

// More than ever start to play between two clicks.
const audios = spares(6, () => new Audio());
const videos = spares(1, () => document.createElement('video'));

/** Called on each click and key. */
export function preparePlayers(): void {
  audios.fill();
  videos.fill();
}

export const readyAudio = audios.take;
export const readyVideo = videos.take;
