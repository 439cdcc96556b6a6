import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { AlertService } from '../core/dialogs/alert.service';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { SETUP_STACK } from '../ui/setup/setup-step';
import { AccessPoint } from './access-point';
import { Configure2SwitchBoardPage } from './configure2-switch-board.modal';
import { NetworkChoice } from './network-choice';

it('asks who leaves a device that may have its settings, and says what that means', async () => {
  const asked: string[] = [];
  const showConfirm = (_head: string, text: string) => asked.push(text);
  const device = { device: 'PLUG', deviceId: 'd1', cv: '2' };
  const ask = (path: string) => Promise.resolve(path === '/ping' ? device : undefined);
  const configure = () => new Promise(() => undefined);
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: SETUP_STACK, useValue: { homeId: 'H', steps: [] } },
      { provide: AccessPoint, useValue: { ask, configure } },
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
    for (const way of host.querySelectorAll<HTMLElement>('ion-header ion-button')) way.click();
    await page.whenStable();
  };
  const networks = () => page.debugElement.query(By.directive(NetworkChoice));
  await vi.waitUntil(networks, 10_000);
  networks().triggerEventHandler('chosen', { name: 'Home', password: '' });
  await leave();
  expect(asked).toEqual(['common.mustReset', 'common.mustReset']);
});
