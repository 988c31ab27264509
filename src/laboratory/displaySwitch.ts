// Shows a class or a product to dentists, or hides it. The server flips it and tells how it stands then.
import { html } from 'lit-html'
import { reopen } from '../core/navigation'
import { function_StateForm } from '../core/ui'
import type { Written } from '../core/wire/forms'

interface DisplaySwitch {
  id: string
  knobId: string
  stateId: string
  label: unknown
  shown: boolean
  flip: () => Promise<{ outcome: Written; shown: boolean }>
  onFlipped: (shown: boolean) => void
}

export const displaySwitch = ({ id, knobId, stateId, label, shown: on, flip, onFlipped }: DisplaySwitch) => {
  const run = async ({ currentTarget }: Event) => {
    const control = currentTarget as HTMLElement
    if (control.ariaBusy === 'true') return
    control.ariaBusy = 'true'
    function_StateForm(stateId, 'ajax')
    const { outcome, shown } = await flip()
    function_StateForm(stateId, outcome)
    setTimeout(() => {
      if (outcome !== 'on') return reopen()
      function_StateForm(stateId, 'vide')
      control.ariaBusy = 'false'
      onFlipped(shown)
    }, 500)
  }
  return html`
    <button type="button" id=${id} class="display_switch" role="switch" aria-checked=${on} @click=${run}>
      <span class="display_switch_label">${label}</span>
      <span class="display_switch_track">
        <i id=${knobId} class="styl1_difo_onoff_crcl ${on ? 'action__on_crcl' : 'action__off_crcl'}"></i>
        <span id=${stateId}></span>
      </span>
    </button>`
}
