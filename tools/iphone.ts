import { existsSync, readFileSync, writeFileSync } from 'node:fs';

/** Runs after each `cap sync`: what the project for iPhones needs beyond Capacitor's template. */
const settings = 'ios/App/App/Info.plist';
const project = 'ios/App/App.xcodeproj/project.pbxproj';

const entries = {
  // Devices on the home network speak plain HTTP; everything else stays encrypted.
  NSAppTransportSecurity: `<dict>
		<key>NSAllowsLocalNetworking</key>
		<true/>
	</dict>`,
  NSLocalNetworkUsageDescription:
    '<string>Your devices are switched over the home network, also without internet.</string>',
};

function change(file: string, edit: (text: string) => string) {
  const text = readFileSync(file, 'utf8');
  const edited = edit(text);
  if (edited !== text) writeFileSync(file, edited);
}

if (existsSync(settings)) {
  change(settings, (text) => {
    const missing = Object.entries(entries).filter(([key]) => !text.includes(`<key>${key}</key>`));
    const added = missing.map(([key, value]) => `\t<key>${key}</key>\n\t${value}\n`).join('');
    return text.replace(/<\/dict>\s*<\/plist>/, (end) => added + end);
  });
  // The oldest system whose web view runs the application.
  change(project, (text) =>
    text.replaceAll(/(IPHONEOS_DEPLOYMENT_TARGET = )1[0-6]\b[\d.]*/g, '$117.0'),
  );
}
