import type { Reporter, TestCase, TestModule } from 'vitest/node';

/** Ends a run with what its colour doesn't tell: tests that passed only when tried again, and tests that were left out. */
export default class EndReport implements Reporter {
  onTestRunEnd(modules: readonly TestModule[]): void {
    const tests = modules.flatMap((module) => [...module.children.allTests()]);
    list('Passed only when tried again', tests, whyTriedAgain);
    list('Left out', tests, whyLeftOut);
  }
}

function list(
  title: string,
  tests: readonly TestCase[],
  whyOf: (test: TestCase) => string | undefined,
): void {
  const lines = tests.flatMap((test) => {
    const why = whyOf(test);
    return why === undefined ? [] : [`  ${test.module.relativeModuleId} > ${test.fullName}\n    ${why}`];
  });
  if (lines.length > 0) console.log(`\n${title}:\n${lines.join('\n')}`);
}

function whyTriedAgain(test: TestCase): string | undefined {
  if (!test.diagnostic()?.flaky) return undefined;
  return test
    .result()
    .errors?.map(({ message }) => message.split('\n', 1)[0])
    .join('\n    ');
}

/** Tests that a filter or the system leaves out give no reason. */
function whyLeftOut(test: TestCase): string | undefined {
  const result = test.result();
  if (result.state !== 'skipped') return undefined;
  const missing = test.project.config.tags.find(({ name, skip }) => skip && test.tags.includes(name));
  return result.note ?? missing?.description;
}
