/** A setting or value in the live view of a camera. The SDK defines the names of the fields. */
export interface DataPoint {
  dpId: number;
  dpName: string;
  /**
   * A dictionary key in the table below, but translated text in what dataPointsOf returns. The
   * same goes for the description and the labels.
   */
  displayName: string;
  description: string;
  /**
   * In the table, 'bool' entries carry no values and 'select' entries do. A 'display' entry may
   * have them, as sd_status does, or not, as memory_card_capacity.
   */
  inputType: 'bool' | 'select' | 'display';
  /**
   * Runs parallel to the labels: the value at an index is named by the label at the same index.
   */
  supportedValues?: number[];
  supportedValueLables?: string[];
}

/**
 * Numbers the labels consecutively from `first`, which keeps both arrays equally long. labelled(1,
 * ...) with the five card states gives the values 1 to 5. Inserting or reordering labels therefore
 * changes the value that each later one stands for.
 */
const labelled = (first: number, ...labels: string[]) => ({
  supportedValues: labels.map((_, index) => first + index),
  supportedValueLables: labels,
});
/**
 * The order sets the values. After 'off' in pir_switch, low, medium and high become 1, 2 and 3; in
 * motion_sensitivity, which has no 'off', they become 0, 1 and 2.
 */
const sensitivities = ['CameraSettings.low', 'CameraSettings.medium', 'CameraSettings.high'];

/**
 * Both device types list this same object. That works because dataPointsOf copies each point
 * before it translates, so the dictionary keys here stay intact for the next call.
 */
const flip: DataPoint = {
  dpId: 103,
  dpName: 'basic_flip',
  displayName: 'CameraSettings.flip',
  description: 'CameraSettings.flipText',
  inputType: 'bool',
};

/** By device type; the texts are dictionary keys. */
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

/** The settings in the live view of a device type, in the user's language. */
export const dataPointsOf = (deviceType: string, translate: (key: string) => string): DataPoint[] =>
  (dataPoints[deviceType] ?? []).map((point) => ({
    ...point,
    displayName: translate(point.displayName),
    description: translate(point.description),
    ...(point.supportedValueLables && {
      supportedValueLables: point.supportedValueLables.map((label) => translate(label)),
    }),
  }));
