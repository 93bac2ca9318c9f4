import type { Component } from 'react';
import { PixelRatio } from 'react-native';
import { captureRef } from 'react-native-view-shot';
import { saveTemp } from './tempFiles';

/** How many pixels a capture has for each unit of the layout. */
export const captureDensity = (): number => PixelRatio.get();

/** Makes a temporary JPEG of that many pixels of what the view shows. */
export const captureView = async (view: unknown, width: number, height: number, quality: number): Promise<string> =>
  // A file of the package's own could land in the external cache, where `release` does not reach.
  saveTemp(await captureRef(view as Component, { format: 'jpg', result: 'base64', width, height, quality }));
