import { AVISO_VINCULO } from '../channelLinks';
import { RoomNote } from './RoomNote';

/** Tells the people of a linked channel that they are read elsewhere too. */
export const AvisoVinculo = () => <RoomNote icon="link" text={AVISO_VINCULO} />;
