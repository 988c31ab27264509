// Lists news from the unions that the current account can join.
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { pagedList } from '../core/lists/pagedList'
import { sendRequest } from '../core/request/sendRequest'
import { emptyState } from '../core/ui'
import { listUnionNewsRequest, newsRow } from '../core/wire/unions'
import { newsCard } from './newsCard'
import { unionKind, unionsScreen } from './unionsScreen'

const news = pagedList({
  owner: 'HomeAplication_p6',
  rowCodec: newsRow,
  request: (offset, anchor) => sendRequest(listUnionNewsRequest, () => ({ offset, anchor, kind: unionKind })),
  anchor: ({ time }) => time,
})

export default unionsScreen('news', news.load, () => news.view(newsCard, emptyState(Lang_txt[txt.noResults])))
