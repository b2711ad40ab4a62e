import type { Endpoint, PageRequest, PageResult } from '../envelope'
import type { Yuan } from '../money'

/** An article of the WeChat shop as lists tell it. */
export interface ScienceArticleRow {
  id: string
  article_title: string
  list_display_images: string
  like_count: number
  forward_count: number
  browsing_count: number
}

export interface ScienceArticle extends ScienceArticleRow {
  author_and_source: string
  /** 1 for an article that others have published first. */
  is_it_reposting: number
  /** HTML. */
  text_content: string
  statement: string
  /** The picture of a shared card. */
  share_pictures: string
  author: string
  author_profile_picture: string
  create_time: string
  /** Whether whoever asks likes it. */
  is_like: boolean
}

export interface RecommendedSpec {
  retail_price: Yuan
  /** 1 for the one that is offered first. */
  is_it_default_spec: number
}

/** Goods of the WeChat shop, shown with an article. Lists are comma-joined. */
export interface RecommendedGoods {
  goods_name: string
  image: string
  product_advantages?: string
  product_protection?: string
  /** 0 for free shipping. */
  is_it_free_shipping: number
  goods_spec_list: RecommendedSpec[]
  /** What is left to pay after all discounts. */
  received_price: Yuan
}

/** `user_openid` names the reader in WeChat. Likes count for whoever is signed in, whatever it says. */
interface Reading {
  id: string
  user_openid: string
}

export interface ArticlesApi {
  'GET /wxmini/article/public/getArticleList': Endpoint<
    PageRequest & { article_type: string | number },
    PageResult<ScienceArticleRow>
  >
  'POST /wxmini/article/public/getInformationById': Endpoint<Reading, ScienceArticle>
  'POST /wxmini/article/public/isLikeClick': Endpoint<Reading, string>
  'POST /wxmini/article/public/isForwarded': Endpoint<Reading, null>
  'GET /wxmini/goods/public/detailsById': Endpoint<{ id: string; spec_id: string }, RecommendedGoods>
  /** The person who has shared an article. */
  'GET /wxmini/user/public/getUserInfo': Endpoint<{ open_id: string }, { nickname: string }>
}

declare module '../envelope' {
  interface Api extends ArticlesApi {}
}
