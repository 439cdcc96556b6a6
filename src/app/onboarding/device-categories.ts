/** Categories of the catalogue: translation key of the name, identifiers of the types. */
export const deviceCategories: [name: string, codes: string[]][] = (
  [
    ['DeviceCatalogPage.irBlasters', 'IR_BLASTER WUBO_QIR WUBO_QIR_P IR_BLASTER_P'],
    ['DeviceCatalogPage.smartPlugs', 'HEAVY_PLUG WUBO_HEAVY_PLUG SMART_TA WUBO_TRAVEL'],
    ['DeviceCatalogPage.heavyDuty', 'HEAVY_PLUG SW_1_HEAVY WUBO_HEAVY_PLUG SMART_MCB'],
    [
      'DeviceCatalogPage.smartSwitches',
      'SW_5_NODE SW_4_NODE SW_3_NODE WUBO_5_NODE WUBO_4_NODE WUBO_3_NODE SW_1_PLUS_1 SW_2_REL SW_1_REL SW_1_REL_N SW_3_REL SW_1_HEAVY QUEX_1_US SW_5_REL SW_DIM SW_2_REL_L SW_3_DIM',
    ],
    ['DeviceCatalogPage.motorControllers', 'SMART_MOTOR WUBO_MOTOR VALVE_OPEN'],
    [
      'DeviceCatalogPage.smartDimmers',
      'SW_1_PLUS_1 TOUCH_DIMMER TOUCH_DIM_F SW_DIM SW_3_DIM LIGHT_2N1C LIGHT_CCT',
    ],
    ['DeviceCatalogPage.smartCurtains', 'CURTAIN_DRIVER TOUCH_CURT'],
    ['DeviceCatalogPage.energyMeters', 'ENERGY_METER_1 ENERGY_METER_3'],
    [
      'DeviceCatalogPage.security',
      'SMART_LOCK DOOR_BELL SMART_LOCK_PRO DOOR_BELL_PRO SMART_DOOR_LOCK SMART_CAM SMART_GATEWAY',
    ],
    ['DeviceCatalogPage.smartLighting', 'CHROMA COLORS_BULB LIGHT_2N1C LIGHT_CCT'],
    [
      'DeviceCatalogPage.touchSwitches',
      'TOUCH_1_NODE TOUCH_2_NODE TOUCH_3_NODE TOUCH_4_NODE TOUCH_DIMMER TOUCH_CURT TOUCH_DIM_F TOUCH_PANEL',
    ],
    ['DeviceCatalogPage.mcbs', 'SMART_MCB'],
    ['DeviceCatalogPage.sensors', 'GAS_SENSOR DOOR_SENSOR'],
    ['DeviceCatalogPage.other', 'SMART_DONGLE THERMOSTAT'],
  ] as const
).map(([name, codes]) => [name, codes.split(' ')]);
