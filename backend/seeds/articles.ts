/*
 * Publishes four sample articles in one `story` step, each with a share time counted back from now
 * and a picture looked up by short name.
 */
import { before, type Duration } from '../core/clock'
import { publishArticle } from '../records/system/articles'
import { photo } from './samples'
import { story } from './story'

const articles: [title: string, overview: string, picture: string, published: Duration][] = [
  ['第一份兼职，从哪里开始？', '三位达人讲讲自己接到的第一份工作，以及当时踩过的坑。', 'note', '2d'],
  ['商家怎样写好一份工作要求', '要求写得清楚，返工少一半。附可以直接照抄的模板。', 'storefront', '9d'],
  ['用手机拍出干净的商品图', '一扇窗、一张白纸、一部手机，十分钟学会布光。', 'camera', '16d'],
  ['收入多久到账？一张图看懂结算', '从提交工作到余额可提现，每一步各要多长时间。', 'gift', '30d'],
]

// The link number counts down from the list's length: the first of four entries gets 4, the last
// gets 1.
story(() =>
  articles.forEach(([sharing_title, article_overview, picture, published], at) =>
    publishArticle({
      sharing_title,
      article_overview,
      share_time: before(published),
      share_title_image: photo(picture),
      share_linkurl: `https://www.example.com/articles/${articles.length - at}`,
    }),
  ),
)
