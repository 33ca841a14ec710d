addEventListener('DOMContentLoaded', () => {
  const byId = id => document.getElementById(id);
  const paper = byId('paper-size'), spm = byId('spm'), change = byId('change'), trim = byId('trim'), proof = byId('proof');
  const writtenSpeed = Number(spm.defaultValue);

  let saved = {};
  try { saved = JSON.parse(localStorage.getItem('purnel-worksheet')) || {}; } catch { }
  const usesLetter = ['en-US', 'en-CA', 'es-MX', 'fr-CA'].includes(navigator.language);
  paper.value = saved.paper === 'letter' || saved.paper === 'A4' ? saved.paper : usesLetter ? 'letter' : 'A4';
  if (saved.spm > 0) spm.value = saved.spm;
  if (saved.change >= 0) change.value = saved.change;
  if (saved.trim >= 0) trim.value = saved.trim;
  proof.checked = saved.proof === true;

  byId('proof-img').src = byId('design-img').src;
  for (const field of document.querySelectorAll('.date')) {
    if (!field.textContent) field.textContent = new Date().toLocaleDateString();
  }

  const two = number => String(number).padStart(2, '0');
  const rowTime = time => {
    const s = Math.round(Math.max(0, time));
    if (s < 60) return `${s} s`;
    if (s < 3600) return `${Math.floor(s / 60)}:${two(s % 60)}`;
    const m = Math.ceil(s / 60);
    return `${Math.floor(m / 60)} h ${two(m % 60)} min`;
  };
  const totalTime = time => {
    const m = Math.max(1, Math.ceil(time / 60));
    return m < 60 ? `about ${m} min` : `about ${Math.floor(m / 60)} h ${two(m % 60)} min`;
  };
  const setAll = (selector, text) => {
    for (const element of document.querySelectorAll(selector)) element.textContent = text;
  };

  const update = () => {
    const speed = Number(spm.value) || writtenSpeed, perChange = Number(change.value) || 0, perTrim = Number(trim.value) || 0;
    let total = 0;
    for (const row of document.querySelectorAll('tr[data-stitches]')) {
      const seconds = row.dataset.stitches * 60 / speed + row.dataset.trims * perTrim + (row.dataset.change > 0 ? perChange : 0);
      row.querySelector('.t').textContent = rowTime(seconds);
      total += seconds;
    }
    byId('total').textContent = totalTime(total);
    byId('time-basis').textContent = `at ${speed} stitches/min`;
    setAll('.change-s', perChange);
    setAll('.trim-s', perTrim);
    byId('paper').textContent = `@page { size: ${paper.value}; margin: 12mm; }`;
    document.body.classList.toggle('proof', proof.checked);
    try {
      localStorage.setItem('purnel-worksheet', JSON.stringify(
        { spm: speed, change: perChange, trim: perTrim, paper: paper.value, proof: proof.checked }));
    } catch { }
  };
  for (const control of [paper, spm, change, trim, proof]) {
    control.addEventListener('input', update);
    control.addEventListener('change', update);
  }
  update();
});
