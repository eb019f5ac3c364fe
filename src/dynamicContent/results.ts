import { html, type TemplateResult } from 'lit-html'
import { calls } from '../core/calls.ts'
import { isRecord } from '../core/isRecord.ts'
import { jsonOf, patience, request, type Reply } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import type { Tab } from '../core/types.ts'
import { Component, type Panel } from '../screen/index.ts'
import { addPullToRefresh } from '../screen/pullToRefresh.ts'
import { createPage, openPage } from '../shell/page.ts'
import { alerts } from '../ui/alerts.ts'
import { markupOf, ownerHtml } from '../ui/ownerHtml.ts'
import { videoPlaceholder } from '../ui/videoPlaceholder.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'
import { keyOf, repository, type DynamicContentBlock, type Topic } from './topics.ts'

/** Opens what the owner says on a topic; what has been read once needs no connection. */
export async function openTopic(tab: Tab, topic: Topic): Promise<void> {
  const stored = repository.getAllDynamicResults(keyOf(tab), topic.item_id)
  if (stored.length > 0) {
    showResults(tab, topic, stored)
    return
  }
  const { address, query } = contentRequest(tab, topic)
  const reply = await waitingRequest(address, { query }, 'Wait...')
  if (reply.ended !== 'answer') {
    alerts.alertConnectionError(132)
    return
  }
  const blocks = keepContent(tab, topic, reply)
  if (blocks) showResults(tab, topic, blocks)
}

function showResults(tab: Tab, topic: Topic, blocks: readonly DynamicContentBlock[]): void {
  const content = new Component({ content: blocksHtml(blocks) })
  openPage({ tab, title: tab.label, label: topic.item_label, cls: 'dynamic_results', items: [content] })
  addPullToRefresh(content.el, (done) => void refresh().then(done))

  const refresh = async () => {
    const { address, query } = contentRequest(tab, topic)
    const fresh = keepContent(tab, topic, await request(address, { query, fresh: true, timeout: patience }))
    if (!fresh || content.destroyed) return
    content.setContent(blocksHtml(fresh))
  }
}

function contentRequest({ tab_id }: Tab, { item_id }: Topic) {
  return {
    address: `${settings.serviceURL}getDynContent.php`,
    query: { appcode: settings.appcode, tab_id, item_id },
  }
}

/** The blocks of an answer; undefined when it can't be read. */
function keepContent(tab: Tab, { item_id }: Topic, reply: Reply): DynamicContentBlock[] | undefined {
  const answer = jsonOf(reply)
  if (!isRecord(answer)) return undefined
  if (!Array.isArray(answer.content)) return []
  const blocks: DynamicContentBlock[] = answer.content.filter(isRecord)
  repository.saveDynamicContent(keyOf(tab), item_id, blocks)
  return blocks
}

/** The page of a topic, for patches. */
export const resultPages = {
  getPageDynamicResults: (blocks: readonly DynamicContentBlock[], title: string): Panel =>
    createPage({ title, cls: 'dynamic_results', scroll: true, items: [{ content: blocksHtml(blocks) }] }),

  generateHtmlLines: (blocks: readonly DynamicContentBlock[]): string => markupOf(blocksHtml(blocks)),
}

function blocksHtml(blocks: readonly DynamicContentBlock[]): TemplateResult {
  return html`${blocks.map((block) => {
    if (block.type !== 'youtube') return text(block)
    const { youtube_id: id, youtube_url: address, youtube_thumb: picture } = block
    return videoPlaceholder({ id, address, picture })
  })}`
}

function text({ content_blob }: DynamicContentBlock): TemplateResult {
  const blob = content_blob ?? ''
  return html`<div class="dynamicResultOverride">${ownerHtml(calls.prepareHtml?.(blob) ?? blob)}</div>`
}
