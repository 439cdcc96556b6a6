import { parseArgs } from 'node:util';
import { brands, parseBrand } from './brands.ts';
import { buildApp } from './build-app.ts';

/** Builds the application for browsers: npm run build -- --brand own */
const { values } = parseArgs({ options: { brand: { type: 'string', default: 'Debrom' } } });
const brand = parseBrand(values.brand);
await buildApp(brand);
console.log(`The application is in ${brands[brand].folder}`);
