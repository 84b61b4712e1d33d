export {};

// Without its kit the window works on, with whatever can be drawn without one.
await import('#faywick/kit').catch((error) =>
  console.error(
    'Velloc: Faywick did not load. Check that the Faywick folder sits next to package.json.',
    error,
  ),
);
const { start } = await import('./startup/start');
start();
