import { Service } from '@angular/core';
import { AppIdentity } from './app-identity';

/** What the reader and the writer of this application's NFC tags must agree on. */
@Service()
export class NfcService {
  /** While a screen waits to write a tag, none is read. */
  private writing = false;

  getWriteFlag = () => this.writing;
  setWriteFlag = (writing: boolean) => void (this.writing = writing);

  /** Stands in every tag that this application wrote. */
  getAppScheme = () => AppIdentity.prod.name.android.split(' ')[0]!.toLowerCase();
}
