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

const flip: DataPoint = {
  dpId: 103,
  dpName: 'basic_flip',
  displayName: 'Flip Screen',
  description:
    'Enable/Disable screen vertical flip to adjust screen direction when device is upside down',
  inputType: 'bool',
};

const dataPoints: Record<string, DataPoint[]> = {
  DOOR_BELL_PRO: [
    {
      dpId: 101,
      dpName: 'basic_indicator',
      displayName: 'Status indicator',
      description: 'Use this feature to toggle and turn ON/OFF the indicator on device.',
      inputType: 'bool',
    },
    flip,
    {
      dpId: 110,
      dpName: 'sd_status',
      displayName: 'Memory Card Status',
      description: 'Current SD card status as reported by the device.',
      inputType: 'display',
      ...labelled(
        1,
        'Normal',
        'SD Card Broken/Wrong Format',
        'Insufficient Space',
        'Formatting',
        'No SD Card',
      ),
    },
    {
      dpId: 109,
      dpName: 'memory_card_capacity',
      displayName: 'Memory Card Capacity',
      description:
        'Memory Card current capacity in the format Capacity used|Total Capacity (in GB).',
      inputType: 'display',
    },
    {
      dpId: 152,
      dpName: 'pir_switch',
      displayName: 'Motion Sensor Sensitivity',
      description:
        "Adjust Motion Sensor sensitivity status from the provided options, if you turn off, you won't get notifications on motion detection",
      inputType: 'select',
      ...labelled(0, 'Off', 'Low Sensitivity', 'Medium Sensitivity', 'High Sensitivity'),
    },
  ],
  SMART_CAM: [
    flip,
    {
      dpId: 104,
      dpName: 'basic_osd',
      displayName: 'Show Time watermark',
      description:
        'Enable/Disable to show time and date watermark in live feed, screenshots and recordings',
      inputType: 'bool',
    },
    {
      dpId: 108,
      dpName: 'basic_nightvision',
      displayName: 'Night Vision Camera',
      description: 'The camera enables night vision camera when the light is low',
      inputType: 'select',
      ...labelled(0, 'Auto', 'Off', 'On'),
    },
    {
      dpId: 134,
      dpName: 'motion_switch',
      displayName: 'Motion Detection Alarm',
      description: 'Enable/Disable notifications on Motion Detection',
      inputType: 'bool',
    },
    {
      dpId: 106,
      dpName: 'motion_sensitivity',
      displayName: 'Motion Sensor Sensitivity',
      description: 'Adjust Motion Sensor sensitivity status from the provided options',
      inputType: 'select',
      ...labelled(0, 'Low Sensitivity', 'Medium Sensitivity', 'High Sensitivity'),
    },
  ],
};

/** What the live view of such a device can set and show. */
export const dataPointsOf = (deviceType: string): DataPoint[] => dataPoints[deviceType] ?? [];
