import { expect, test } from 'vitest'
import { dataStores } from '../../core/dataStores.ts'
import type { Tab } from '../../core/types.ts'
import { startTestApp } from '../../shell/testApp.fixture.ts'
import { dataSummaries } from './dataSummary.ts'

const jobs: Tab = {
  tab_id: '52',
  name: 'viewdata',
  label: 'My Jobs',
  tab_parent_id: '0',
  tab_blob: {
    1: { type: 'textarea', name: 'notes', title: 'Notes', order: '30' },
    2: {
      type: 'dateGroup',
      name: 'days',
      title: 'Days',
      order: '9',
      child: [
        { name: 'from', title: 'From' },
        { name: 'to', title: 'To' },
      ],
    },
    3: { type: 'input', name: 'first', title: 'First', order: '1' },
    4: { type: 'input', name: 'last', title: 'Last', order: 2 },
    5: { type: 'submitButton', name: 'send', title: 'Send', order: '40' },
    6: { type: 'image', name: 'photo', title: 'Photo', order: '50' },
    7: { type: 'signature', name: 'signed', title: 'Signed', order: '60' },
  },
}

async function summaryOf(sources: unknown, fields = jobs.tab_blob) {
  const dataSources = JSON.stringify(sources)
  const tab = { tab_id: '60', name: 'datasummary', label: 'Log', tab_parent_id: '0', dataSources }
  await startTestApp([{ ...jobs, tab_blob: fields }, tab])
  const add = (item: object) => dataStores.dataStore_addItem('MyJobs', item)
  const panel = () => dataSummaries.createDataSummaryTab('Log', { show: true })
  const texts = (selector: string) =>
    [...panel().el.querySelectorAll(selector)].map((one) => one.textContent?.replace(/\s+/g, ' ').trim())
  return { add, texts }
}

test('each record is headed by some of its values, and lists the others in their order', async () => {
  const { add, texts } = await summaryOf([
    { viewdata: '52', title: 'Jobs', itemTitle: '[first] [last], [first]' },
  ])
  add({ first: 'Ann', last: '<b>Lee</b>', notes: ['oak', 'ash'], from: 'Mon', photo: 'x', signed: 'iVBOR' })
  expect(texts('h1')).toEqual([])
  expect(texts('h2')).toEqual(['Ann <b>Lee</b>, Ann'])
  expect(texts('.ds_field')).toEqual(['From Mon', 'To', 'Notes oak,ash'])
})

test('several lists have titles; those that are not there are passed over', async () => {
  const { texts } = await summaryOf([
    { viewdata: '52', title: 'Jobs' },
    { viewdata: '99', title: 'Gone' },
    { title: 'Nothing' },
    { viewdata: '52', title: 'Again' },
  ])
  expect(texts('h1')).toEqual(['Jobs', 'Again'])
  expect(texts('.ds_noData')).toEqual([])
})

test('a tab without lists says so', async () => {
  const { texts } = await summaryOf('no list')
  expect(texts('.ds_noData')).toEqual(['No Data'])
})

test('sliders, groups and picked records read as they do in the form', async () => {
  const option = {
    api: { listView: '<i>1</i><div class="selectlist-list-item"><b>{name}</b>, new<p>{basis}</p></div>' },
  }
  const fields = {
    1: { type: 'slider', name: 'guests', title: 'Guests: ??', order: 1 },
    2: { type: 'selectItemList', name: 'rooms', title: 'Rooms', order: 2, option },
    3: { type: 'timeGroup', name: 'times', title: 'Times', order: 3, child: [{ name: 'in', title: 'In' }] },
    4: {
      type: 'checkGroup',
      name: 'Mon',
      title: 'Mon',
      order: 4,
      child: [{ name: 'am', title: 'Mon early' }],
    },
    5: {
      type: 'checkGroup',
      name: 'Tue',
      title: 'Tue',
      order: 5,
      child: [{ name: 'am', title: 'Tue early' }],
    },
  }
  const { add, texts } = await summaryOf([{ viewdata: '52' }], fields)
  const rooms = [{ name: 'Loft', basis: 'night', selectedValues: { device_uuid: 'x' } }]
  add({ guests: 3, rooms, in: '15:30', am: [null, 'am'] })
  const lines = ['Guests 3', 'Rooms Loft, new night', 'In 15:30', 'Mon early', 'Tue early am']
  expect(texts('.ds_field')).toEqual(lines)
})
