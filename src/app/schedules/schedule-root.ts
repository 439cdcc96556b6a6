/** The tab in which the schedules are shown: those of air conditioners stand among the remotes. */
export const rootOfSchedules = () =>
  location.pathname.startsWith('/app/remotes') ? 'RemotePage' : 'RoomsPage';
