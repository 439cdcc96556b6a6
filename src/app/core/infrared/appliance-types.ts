/** How the cloud calls the kinds of appliances that have screens of their own. */
export const setTopBoxType = 'Set Top Box';
export const airConditionerType = 'Air Conditioner';
