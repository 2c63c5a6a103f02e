import './platform/startAddress';
import 'expo-router/entry';

// In a browser each screen's code comes with the screen, and what several share comes in pieces of its own. What is
// named here is needed at every start and so belongs to the first script. It is not run before the router asks for it.
export const firstScript = () => [
  require('./routes/_layout'),
  require('./routes/(app)/_layout'),
  require('./components/ui/load/useLoad'),
  require('./components/ui/load/useWrite'),
];
