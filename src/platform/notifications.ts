// A phone's local notifications and pushes. A browser has neither, and never loads this.
import { deviceName, isDevice, modelName } from 'expo-device';
import { File, Paths } from 'expo-file-system';
import * as Notifications from 'expo-notifications';
import { defineTask } from 'expo-task-manager';
import { Linking } from 'react-native';
import { type Json, record } from '../base/json';

export const device: { isPhysical: boolean; name: string | null; model: string | null } = {
  isPhysical: isDevice,
  name: deviceName,
  model: modelName,
};

export interface Channel {
  id: string;
  name: string;
  importance: 'DEFAULT' | 'HIGH' | 'MAX';
  sound: boolean;
  /** In milliseconds: wait, vibrate, pause, vibrate. */
  vibration?: number[];
  /** The lock screen hides the text of its notifications. */
  isPrivate?: boolean;
}

export async function setChannel({ id, name, importance, sound, vibration, isPrivate }: Channel): Promise<void> {
  await Notifications.setNotificationChannelAsync(id, {
    name,
    importance: Notifications.AndroidImportance[importance],
    // A string here would name a custom sound file.
    ...(!sound && { sound: null }),
    enableVibrate: !!vibration,
    vibrationPattern: vibration,
    ...(isPrivate && { lockscreenVisibility: Notifications.AndroidNotificationVisibility.PRIVATE }),
  });
}

export async function readPermission(): Promise<{ granted: boolean; canAskAgain: boolean }> {
  const { granted, canAskAgain, ios } = await Notifications.getPermissionsAsync();
  return { granted: granted || ios?.status === Notifications.IosAuthorizationStatus.PROVISIONAL, canAskAgain };
}

export const requestPermission = (): Promise<unknown> =>
  Notifications.requestPermissionsAsync({ ios: { allowAlert: true, allowBadge: true, allowSound: true } });

export const openSettings = (): Promise<void> => Linking.openSettings();

export interface LocalNotification {
  /** A notification replaces the one with the same id. */
  id: string;
  title: string;
  body: string;
  data: Json;
  channel: Channel;
  sticky?: boolean;
  /** The time to show it, as a timestamp; at once without it. */
  at?: number;
}

export async function show({ id, channel, at, ...content }: LocalNotification): Promise<void> {
  const channelId = channel.id;
  await Notifications.scheduleNotificationAsync({
    identifier: id,
    content: { ...content, sound: channel.sound && 'default' },
    trigger: at ? { type: Notifications.SchedulableTriggerInputTypes.DATE, date: at, channelId } : { channelId },
  });
}

export async function scheduled(): Promise<{ id: string; title: string | null; at?: number }[]> {
  return (await Notifications.getAllScheduledNotificationsAsync()).map(({ identifier, content, trigger }) => {
    const { value, date } = record(trigger);
    return { id: identifier, title: content.title, at: Number(value ?? date) || undefined };
  });
}

export const cancel = Notifications.cancelScheduledNotificationAsync;
export const cancelAll = Notifications.cancelAllScheduledNotificationsAsync;
export const dismiss = Notifications.dismissNotificationAsync;
export const dismissAll = Notifications.dismissAllNotificationsAsync;

/** Decides how a notification is shown that arrives while the app is open. */
export function onArrival(decide: (data: Json) => { show: boolean; sound: boolean }): void {
  Notifications.setNotificationHandler({
    async handleNotification({ request }) {
      const { show, sound } = decide(record(request.content.data));
      return { shouldShowBanner: show, shouldShowList: show, shouldPlaySound: sound, shouldSetBadge: false };
    },
  });
}

const dataOf = ({ notification }: Notifications.NotificationResponse) => record(notification.request.content.data);

/** The one tapped last, until `forgetTap`. The tap may have started the app, before anything listened. */
export function lastTap(): Json | null {
  const response = Notifications.getLastNotificationResponse();
  return response && dataOf(response);
}

export const forgetTap = Notifications.clearLastNotificationResponse;

export function onTap(listener: (data: Json) => void): () => void {
  const listening = Notifications.addNotificationResponseReceivedListener((response) => listener(dataOf(response)));
  return () => listening.remove();
}

export const pushToken = async (): Promise<unknown> => (await Notifications.getDevicePushTokenAsync()).data;

export function onPushToken(listener: (token: unknown) => void): () => void {
  const listening = Notifications.addPushTokenListener(({ data }) => listener(data));
  return () => listening.remove();
}

/** Must be called while the script loads: the system may have started it in the background, for this task alone. */
export const definePushTask = (name: string, run: (push: { data: unknown; error: unknown }) => Promise<void>): void =>
  defineTask(name, run);

export const registerTask = Notifications.registerTaskAsync;
export const unregisterTask = Notifications.unregisterTaskAsync;

/** Text files of the app's documents folder. */
export const documents = {
  read: (name: string): string => new File(Paths.document, name).textSync(),
  write: async (name: string, text: string): Promise<void> => new File(Paths.document, name).write(text),
  remove: async (name: string): Promise<void> => new File(Paths.document, name).delete(),
};
