import { type GraphQLFieldResolver, GraphQLError } from 'graphql';

import { updateLastPass } from './lastPass';
import type { Context } from './resolvers';
import type { Row, Table } from './store';
import { passwordDigest } from './users';
import { WallTime } from './wallClock';

interface Arguments {
  id?: string;
  deviceId?: string;
  input?: Row | null;
  currentPassword?: string;
  newPassword?: string;
}

type Mutate = GraphQLFieldResolver<Row, Context, Arguments>;

const done = (result: Row = {}, more: Row = {}) => ({ status: 'success', errors: [], result, ...more });

const update =
  (table: Table): Mutate =>
  (_root, { id, input }, { world }) => {
    const stored = world.store.get(table, id);
    if (!stored) throw new GraphQLError(`${table} has no ${String(id)}`);
    return done(input && Object.keys(input).length > 0 ? world.store.put(table, { ...stored, ...input }) : stored);
  };

/** Creates a mutation that deletes a row. It also succeeds if the row no longer exists. */
const remove =
  (table: Table): Mutate =>
  (_root, { id }, { world }) => {
    if (world.refused.delete(String(id))) {
      return { status: 'error', errors: [{ key: 'id', message: 'Refused on demand' }] };
    }
    const { Res_Med_ID } = world.store.get(table, id) ?? {};
    world.store.remove(table, id);
    if (table === 'Med_Delivery') updateLastPass(world.store, Res_Med_ID);
    return done({}, { confirmDelete: true });
  };

export const MUTATIONS: Readonly<Record<string, Mutate>> = {
  endHandHeldSessionForDevice: (_root, { deviceId, input }, { world }) => {
    for (const session of world.store.rowsWith('HandHeld_Session', 'PDA_Unit_ID', deviceId)) {
      if (session.Still_Logged_In) world.store.put('HandHeld_Session', { ...session, ...input });
    }
    return done();
  },
  createHandHeldSession: (_root, { input }, { world }) => {
    const session = world.store.put('HandHeld_Session', { Still_Logged_In: true, ...input });
    return done(session, { autoID: session.Session_ID });
  },
  updateHandHeldSession: update('HandHeld_Session'),
  updateEmployee: update('Employee'),
  updatePasswordForEmployee: (_root, { currentPassword, newPassword = '' }, { world, session: { user } }) => {
    if (currentPassword !== user.password) throw new GraphQLError('The current password is incorrect.');
    Object.assign(user, { password: newPassword, mustChangePassword: false, passwordExpireDaysLeft: undefined });
    world.store.put('Employee', { ID: user.employeeId, Password_SHA256_1: passwordDigest(newPassword) });
    return { results: true };
  },
  createMedProviderSchedule: (_root, { input }, { world }) => {
    const day = WallTime.of(input?.Start_Date, '00:00');
    if (!day) throw new GraphQLError('A provider schedule needs a Start_Date');
    const schedule = world.store.put('Med_Provider_Schedule', {
      Create_Date: world.now().date(),
      ...input,
      Start_Date: day.date(),
      Epoch_Time: world.store.stamp(),
    });
    return done(schedule, { autoID: schedule.Med_Prov_Sched_ID });
  },
  updateMedProviderSchedule: update('Med_Provider_Schedule'),
  createMedProviderSchedLog: (_root, { input }, { world }) => {
    const entry = world.store.put('Med_Provider_Sched_Log', { Date_Time: world.now().text(), ...input });
    return done(entry, { autoID: entry.UUID });
  },
  updateScheduleStatus: update('Schedule_Status'),
  deleteMedDelivery: remove('Med_Delivery'),
  deleteMedCountLog: remove('Med_Count_Log'),
  deleteResVital: remove('Res_Vitals'),
};
