// The free and booked slots of a day, with the current time between the past and the next ones.
import { html, nothing } from 'lit-html'
import { Lang_txt, localized } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { lazyCardList } from '../../core/lists/longList'
import { markNumbersAsLtr } from '../../core/ui'
import type { DayAgenda, Slot } from '../../core/wire/appointments'
import { formatTime, hasBegun } from './time'

const free = { fr: 'Libre', ar: 'متاح', en: 'Free' }

const slotRow = ({ confirmedBookings, waitingBookings }: DayAgenda, { time, booking }: Slot) => {
  if (!booking) return html`<li class="day_slot free"><b>${time}</b> <bdi>${localized(free)}</bdi></li>`
  const { index, isConfirmed } = booking
  // The slot only contains the index of the patient's details in the list of confirmed or of waiting bookings.
  const bookings = isConfirmed ? confirmedBookings : waitingBookings
  const { name, phone, reason = '' } = bookings[index] ?? {}
  const state = Lang_txt[isConfirmed ? txt.appointmentConfirmed : txt.awaitingConfirmation]
  return html`
    <li class="day_slot ${isConfirmed ? 'confirmed' : 'waiting'}">
      <div class="slot_time"><strong>${time}</strong> <small>${markNumbersAsLtr(reason)}</small></div>
      <div class="slot_patient"><strong>${name}</strong> <em>${phone}</em> <span>${state}</span></div>
    </li>`
}

const timeRow = (time: string) => html`<li class="day_now" aria-current="time">${time}</li>`

/** How many past slots are rendered at first. Earlier slots appear when the user scrolls up. */
const visiblePastSlots = 5

export const daySlots = (agenda: DayAgenda) => {
  const { morningHeading, morningSlots, afternoonHeading, afternoonSlots } = agenda
  const slots = [...morningSlots, ...afternoonSlots]
  const nextSlot = slots.find(slot => !hasBegun(slot))
  const timeAbove = (slot: Slot) => (slot === nextSlot ? formatTime() : '')

  const slotWithTimeAbove = (slot: Slot) => {
    const time = timeAbove(slot)
    return [time ? timeRow(time) : nothing, slotRow(agenda, slot)]
  }

  const halfDay = (heading: string | undefined, slotsOfHalfDay: Slot[]) => {
    // The practice is closed.
    if (heading === undefined) return nothing
    const pastSlotCount = slotsOfHalfDay.filter(slot => hasBegun(slot)).length
    return html`
      <section class="day_period">
        <h2>${heading}</h2>
        <ul>
          ${lazyCardList(slotsOfHalfDay, slotWithTimeAbove, {
            withoutWrappers: true,
            startIndex: Math.max(0, pastSlotCount - visiblePastSlots),
            rerenderOnChangeOf: timeAbove,
          })}
        </ul>
      </section>`
  }

  const isAfterLastSlot = !nextSlot && slots.length > 0
  return [
    halfDay(morningHeading, morningSlots),
    halfDay(afternoonHeading, afternoonSlots),
    isAfterLastSlot ? html`<section class="day_period"><ul>${timeRow(formatTime())}</ul></section>` : nothing,
  ]
}
