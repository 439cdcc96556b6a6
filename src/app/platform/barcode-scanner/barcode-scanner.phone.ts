import { Service } from '@angular/core';
import { noPlugin } from '../no-plugin';
import { BarcodeScanner } from './barcode-scanner';

@Service()
export class PhoneBarcodeScanner implements BarcodeScanner {
  scan = noPlugin('scanning codes');
}
