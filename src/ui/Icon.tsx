import { Path, Svg } from '../platform/views/svg';
import { ICON_PATHS, type IconName } from './iconPaths';
import { useTheme } from './theme';

interface Props {
  n: IconName;
  /** Width and height. */
  s?: number;
  /** Colour and weight of the stroke. */
  c?: string;
  w?: number;
  fill?: string;
}

/** A drawing of the set, in the theme's style of icons. */
export function Icon({ n, s = 22, c = '#fff', w = 2, fill = 'none' }: Props) {
  const { iconStroke, iconCap, iconJoin } = useTheme();
  return (
    <Svg width={s} height={s} viewBox="0 0 24 24" fill={fill} aria-hidden>
      {Object.hasOwn(ICON_PATHS, n) && (
        <Path
          d={ICON_PATHS[n]}
          stroke={c}
          strokeWidth={Math.round(w * iconStroke * 50) / 100}
          strokeLinecap={iconCap}
          strokeLinejoin={iconJoin}
        />
      )}
    </Svg>
  );
}
