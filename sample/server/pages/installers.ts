const names = {
  android: 'lanternbook.apk',
  ios: 'lanternbook.ipa',
  electron_win: 'lanternbook-setup.exe',
  electron_linux: 'lanternbook.AppImage',
  electron_mac: 'lanternbook.dmg',
}

const ofEdition = (edition: string): { artifacts: Record<string, string> } => ({
  artifacts: Object.fromEntries(
    Object.entries(names).map(([system, name]) => [system, `https://downloads.example/${edition}/${name}`]),
  ),
})

/** Where the installers of both editions lie. */
export const installers = { qor: ofEdition('qor'), vorla: ofEdition('vorla') }
