import type { DistributionGoods } from '../../../contract/goods/videos'
import { endpoint } from '../../core/endpoint'
import { containing, page } from '../../core/read'

/** Videos that talents have made of ready clips. */

endpoint('GET /wxdistribution/distributionGoodsList', { for: 'user' }, (_caller, sent) =>
  page<DistributionGoods>(
    sent,
    "SELECT spec_id AS id, goods_name FROM shop_goods WHERE goods_name LIKE ? ESCAPE '\\' ORDER BY spec_id",
    containing(sent.search),
  ),
)
