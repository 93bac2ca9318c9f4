import { AVISO_VINCULO } from '../channelLinks';
import { RoomNote } from './RoomNote';

/** Tells the people of a linked channel that a partner network reads along. */
export const AvisoVinculo = () => <RoomNote icon="link" text={AVISO_VINCULO} />;
