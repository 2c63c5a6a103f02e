// All that draws comes as one piece when an editor first opens: what was edited can be baked without the network.

export { editedJpeg } from './drawEdits';
export { Editor } from './Editor';
