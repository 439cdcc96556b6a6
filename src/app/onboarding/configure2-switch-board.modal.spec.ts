import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { AlertService } from '../core/dialogs/alert.service';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { SETUP_STACK } from '../ui/setup/setup-step';
import { AccessPoint } from './access-point';
import { Configure2SwitchBoardPage } from './configure2-switch-board.modal';
import { NetworkChoice } from './network-choice';

it('asks before leaving a device that may already have its settings, and explains the consequence', async () => {
  const questions: string[] = [];
  const showConfirm = (_head: string, text: string) => questions.push(text);
  const device = { device: 'PLUG', deviceId: 'd1', cv: '2' };
  const get = (path: string) => Promise.resolve(path === '/ping' ? device : undefined);
  const configure = () => new Promise(() => undefined);
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: SETUP_STACK, useValue: { homeId: 'H', steps: [] } },
      { provide: AccessPoint, useValue: { get, configure } },
      { provide: AlertService, useValue: { showConfirm } },
      { provide: DeviceMqttService, useValue: {} },
    ],
  });
  const page = TestBed.createComponent(Configure2SwitchBoardPage);
  const type = { wifi_hot_name: 'DEVICE-d1', type_name: 'PLUG', type_alias_name: 'Plug' };
  page.componentRef.setInput('device_details', { ...type, device_id: 'd1' });
  page.componentRef.setInput('new_device', {});
  page.componentRef.setInput('common', {});
  const leave = async () => {
    await page.whenStable();
    const host = page.nativeElement as HTMLElement;
    for (const button of host.querySelectorAll<HTMLElement>('ion-header ion-button'))
      button.click();
    await page.whenStable();
  };
  const networks = () => page.debugElement.query(By.directive(NetworkChoice));
  await vi.waitUntil(networks, 10_000);
  networks().triggerEventHandler('chosen', { name: 'Home', password: '' });
  await leave();
  expect(questions).toEqual(['common.mustReset', 'common.mustReset']);
});
