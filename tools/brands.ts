import { existsSync } from 'node:fs';

/** The brands, each with its build folder and its identity on phones and in the stores. */
export const brands = {
  Debrom: {
    folder: 'dist/Debrom',
    configuration: 'production',
    appId: 'com.Debrom.smart',
    appName: 'Debrom',
    /**
     * Google's client id for the iPhone application; a placeholder, only the maker has the real
     * one.
     */
    googleClient: 'debrom-ios.apps.example',
  },
  own: {
    folder: 'dist/WUBO',
    configuration: 'production,own',
    appId: 'com.wubo.smart',
    appName: 'WUBO',
    googleClient: 'wubo-ios.apps.example',
  },
};
export type Brand = keyof typeof brands;

/** The brand that `npm run phone` built last; it deletes the other one's build. */
export const findPreparedBrand = () =>
  Object.values(brands).find(({ appName }) => existsSync(`dist/phone/${appName}`)) ?? brands.Debrom;

export function parseBrand(name: string): Brand {
  if (name in brands) return name as Brand;
  console.error(`There is no brand ${name}: ${Object.keys(brands).join(', ')}`);
  process.exit(1);
}
