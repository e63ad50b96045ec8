import { addLayer } from './layersInFront';

const BACKDROP =
  'position:fixed;inset:0;z-index:100000;display:flex;align-items:center;justify-content:center;background:#0007';
const BOX =
  'box-sizing:border-box;width:min(400px,85vw);padding:20px;border-radius:5px;background:#fff;font:16px Roboto-Regular,sans-serif';
const BUTTON =
  'display:block;margin:20px 0 0 auto;padding:10px 24px;border:0;border-radius:5px;background:#0078DB;color:#fff;font:inherit';

let count = 0;

function element(name: string, style: string, text = ''): HTMLElement {
  const made = document.createElement(name);
  made.style.cssText = style;
  made.textContent = text;
  return made;
}

export function showOneButtonAlert(title: string, message: string, button: string, onPress?: () => void): void {
  const backdrop = element('div', BACKDROP);
  const box = element('div', BOX);
  const text = element('div', 'white-space:pre-line;line-height:1.4', message);
  const close = element('button', BUTTON, button);
  count += 1;
  text.id = `alert-text-${count}`;
  box.setAttribute('role', 'alertdialog');
  box.setAttribute('aria-modal', 'true');
  box.setAttribute('aria-label', title);
  box.setAttribute('aria-describedby', text.id);
  box.append(element('div', 'font-weight:bold;font-size:18px;margin-bottom:10px', title), text, close);
  backdrop.append(box);
  const removeLayer = addLayer();
  close.addEventListener('click', () => {
    backdrop.remove();
    removeLayer();
    onPress?.();
  });
  document.body.append(backdrop);
  close.focus();
}
