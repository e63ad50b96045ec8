import { ofPlan } from './servicePlan';
import { type Row, textOf } from './store';
import { WallTime } from './wallClock';
import { readUpload, SERVICES_FORMS } from './wireForms';
import type { World } from './world';

/** Creates the schedule entry for a service that was added on the device. Uses its start as the planned time. */
function madeOnDevice(world: World, record: Row, session: Row | undefined): Row {
  const [Service_Date = '', time = ''] = textOf(record.ActualStart_DateTime).split(' ');
  const plan = record.Service_Plan_ID === 0 ? undefined : world.store.get('Service_Plan', record.Service_Plan_ID);
  const { UUID, Schedule_ID, Res_Number, Service_Type } = record;
  return {
    UUID,
    Schedule_ID,
    Res_Number,
    Service_Type,
    Provider: session?.Provider,
    // Without a plan, these fields must be missing: the device would treat empty ones as values.
    ...(plan && ofPlan(plan)),
    Schedule_Date: session?.Schedule_Date ?? Service_Date,
    Service_Date,
    Service_Time: time,
    Service_Time_Desc: WallTime.of(Service_Date, time)?.shortClock(),
  };
}

export function uploadServices(world: World, body: Row) {
  const { scheduleUploadData, vitalsUploadData } = readUpload(body, SERVICES_FORMS);
  const isRefused = scheduleUploadData.some((record) => world.refused.delete(textOf(record.UUID)));
  if (isRefused) return { message: 'Refused on demand' };
  const known = world.store.get('HandHeld_Session', body.sessionID);
  const session = known ?? world.store.rowsWith('HandHeld_Session', 'User_ID', body.employeeID).at(-1);
  for (const vitals of vitalsUploadData) world.store.put('Res_Vitals', vitals);
  for (const record of scheduleUploadData) {
    const { UUID, Schedule_ID, Service_Plan_ID, Res_Number, Service_Type, Service_Confirm_Group_ID, ...received } =
      record;
    world.store.put('Schedule', {
      ...(world.store.get('Schedule', UUID) ?? madeOnDevice(world, record, session)),
      completed: true,
      Service_Confirm_Group_ID,
      Service_Received: {
        ...received,
        Employee_ID: body.employeeID,
        Employee_Name: world.employeeName(body.employeeID),
      },
    });
  }
  // The services are stored even if the session is unknown. The app then sends them again with a new session.
  return { message: known ? 'success' : 'Session ID not found' };
}
