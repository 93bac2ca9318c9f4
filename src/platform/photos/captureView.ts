import type { Component } from 'react';
import { PixelRatio } from 'react-native';
import { captureRef } from 'react-native-view-shot';
import { saveTemp } from '../files/tempFiles';

/** The pixels of a capture for each unit of the layout. */
export const captureDensity = (): number => PixelRatio.get();

/** Takes a screenshot of a view, as a temporary JPEG of that size in pixels. */
export const captureView = async (view: unknown, width: number, height: number, quality: number): Promise<string> =>
  // A file of the package's own could land in the external cache, where `release` does not reach.
  saveTemp(await captureRef(view as Component, { format: 'jpg', result: 'base64', width, height, quality }));
