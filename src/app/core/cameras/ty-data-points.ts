/** A setting or reading of a camera, as the platform's live view lists it; the names are the SDK's. */
export interface DataPoint {
  dpId: number;
  dpName: string;
  displayName: string;
  description: string;
  inputType: 'bool' | 'select' | 'display';
  supportedValues?: number[];
  supportedValueLables?: string[];
}

const labelled = (first: number, ...labels: string[]) => ({
  supportedValues: labels.map((_, at) => first + at),
  supportedValueLables: labels,
});
const sensitivities = ['CameraSettings.low', 'CameraSettings.medium', 'CameraSettings.high'];

const flip: DataPoint = {
  dpId: 103,
  dpName: 'basic_flip',
  displayName: 'CameraSettings.flip',
  description: 'CameraSettings.flipText',
  inputType: 'bool',
};

/** Their texts are keys of the dictionary. */
const dataPoints: Record<string, DataPoint[]> = {
  DOOR_BELL_PRO: [
    {
      dpId: 101,
      dpName: 'basic_indicator',
      displayName: 'CameraSettings.indicator',
      description: 'CameraSettings.indicatorText',
      inputType: 'bool',
    },
    flip,
    {
      dpId: 110,
      dpName: 'sd_status',
      displayName: 'CameraSettings.card',
      description: 'CameraSettings.cardText',
      inputType: 'display',
      ...labelled(
        1,
        'CameraSettings.cardNormal',
        'CameraSettings.cardBroken',
        'CameraSettings.cardFull',
        'CameraSettings.cardFormatting',
        'CameraSettings.cardMissing',
      ),
    },
    {
      dpId: 109,
      dpName: 'memory_card_capacity',
      displayName: 'CameraSettings.capacity',
      description: 'CameraSettings.capacityText',
      inputType: 'display',
    },
    {
      dpId: 152,
      dpName: 'pir_switch',
      displayName: 'CameraSettings.sensitivity',
      description: 'CameraSettings.sensitivityOrOffText',
      inputType: 'select',
      ...labelled(0, 'CameraSettings.off', ...sensitivities),
    },
  ],
  SMART_CAM: [
    flip,
    {
      dpId: 104,
      dpName: 'basic_osd',
      displayName: 'CameraSettings.watermark',
      description: 'CameraSettings.watermarkText',
      inputType: 'bool',
    },
    {
      dpId: 108,
      dpName: 'basic_nightvision',
      displayName: 'CameraSettings.nightVision',
      description: 'CameraSettings.nightVisionText',
      inputType: 'select',
      ...labelled(0, 'CameraSettings.auto', 'CameraSettings.off', 'CameraSettings.on'),
    },
    {
      dpId: 134,
      dpName: 'motion_switch',
      displayName: 'CameraSettings.motionAlarm',
      description: 'CameraSettings.motionAlarmText',
      inputType: 'bool',
    },
    {
      dpId: 106,
      dpName: 'motion_sensitivity',
      displayName: 'CameraSettings.sensitivity',
      description: 'CameraSettings.sensitivityText',
      inputType: 'select',
      ...labelled(0, ...sensitivities),
    },
  ],
};

/** What the live view of such a device can set and show, in the words that `text` finds for its keys. */
export const dataPointsOf = (deviceType: string, text: (key: string) => string): DataPoint[] =>
  (dataPoints[deviceType] ?? []).map((point) => ({
    ...point,
    displayName: text(point.displayName),
    description: text(point.description),
    ...(point.supportedValueLables && {
      supportedValueLables: point.supportedValueLables.map((label) => text(label)),
    }),
  }));
