/*
 * Takes the workflow manager through the life of a task, from creating it to the last step, and
 * then through a restore from encrypted storage. The second test uses two managers on one phone:
 * what the first one stored is what the second one has to find.
 */
import { phone } from 'tests/phone';
import { WorkflowStateManager } from './workflowManager';

const steps = [
  {
    id: 'one',
    required: true,
    validationRules: [{ field: 'name', type: 'minLength' as const, value: 3, message: 'Too short' }],
  },
  { id: 'two' },
  { id: 'three', dependencies: ['two'] },
];

test('walks its steps, refuses what breaks a rule, and ends complete', async () => {
  const manager = new WorkflowStateManager();
  const id = await manager.createWorkflow('onboarding', steps, { allowSkipping: true });
  await expect(manager.completeStep(id, 'nine')).rejects.toThrow(`Step nine not found in workflow ${id}`);
  await manager.startWorkflow(id);
  await expect(manager.startWorkflow(id)).rejects.toThrow('Cannot start workflow in status: in_progress');
  // Two letters against a minimum of three: the step stays current and keeps the message.
  expect(await manager.completeStep(id, 'one', { name: 'Al' })).toBe(false);
  expect(manager.getCurrentStep(id)).toMatchObject({ id: 'one', status: 'in_progress', errors: ['Too short'] });
  // A required step can't be skipped, even though the workflow allows skipping.
  expect(await manager.skipStep(id, 'one')).toBe(false);
  expect(await manager.completeStep(id, 'one', { name: 'Alice' })).toBe(true);
  expect(await manager.skipStep(id, 'two')).toBe(true);
  // `three` needs `two` to be completed, and skipped is not enough. `completeStep` does not ask
  // for dependencies, so the next line succeeds.
  expect(await manager.goToStep(id, 'three')).toBe(false);
  expect(await manager.completeStep(id, 'three')).toBe(true);
  expect(manager.getWorkflow(id)).toMatchObject({ status: 'completed', data: { name: 'Alice' } });
  // Two of three steps are completed, which rounds to 67; the skipped one does not count.
  expect(manager.getProgress(id)).toBe(67);
});

test('a restored phone takes the stored workflows, sealed and with their times, or none of them', async () => {
  const first = new WorkflowStateManager();
  const id = await first.createWorkflow('settings_configuration', steps);
  // Neither call waits for the other, yet both values must survive.
  await Promise.all([first.updateWorkflowData(id, { a: 1 }), first.updateWorkflowData(id, { b: 2 })]);
  const key = `@workflow_${id}`;
  expect(phone.keyValues.get(key)).not.toContain('"steps"');

  const second = new WorkflowStateManager();
  const onlyInMemory = await second.createWorkflow('onboarding', []);
  // Now this workflow exists in memory alone, and a restore has to drop it.
  phone.keyValues.delete(`@workflow_${onlyInMemory}`);
  const heard = jest.fn();
  second.addWorkflowListener(id, heard);
  await second.rehydrateFromStorage();
  expect(heard).toHaveBeenCalledTimes(1);
  expect(second.getWorkflow(onlyInMemory)).toBeNull();
  expect(second.getWorkflow(id)).toMatchObject({ data: { a: 1, b: 2 }, metadata: { createdAt: expect.any(Date) } });

  // Damages the start of the sealed data, so that it can no longer be opened.
  phone.keyValues.set(key, `${phone.keyValues.get(key)}`.replace(/"data":"...../, '"data":"AAAAA'));
  await expect(second.rehydrateFromStorage()).rejects.toThrow();
  expect(second.getWorkflow(id)).not.toBeNull();
});
