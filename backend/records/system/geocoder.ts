/*
 * Answers a geocoding request from a fixed table: two coordinates are pulled out of the raw query
 * text, and the row closest to them becomes the address. A request without two readable numbers
 * gets the message "error" and no result.
 */
import { app } from '../../core/app'
import { text } from '../../core/read'

/** Stands in for the outside service that names places. It knows the large cities only, and answers the nearest one. */
const cities: [longitude: number, latitude: number, province: string, city: string, county: string][] = [
  [116.4, 39.9, '北京市', '北京市', '东城区'],
  [121.47, 31.23, '上海市', '上海市', '黄浦区'],
  [113.65, 34.76, '河南省', '郑州市', '金水区'],
  [113.26, 23.13, '广东省', '广州市', '越秀区'],
  [114.06, 22.55, '广东省', '深圳市', '福田区'],
  [120.16, 30.27, '浙江省', '杭州市', '西湖区'],
  [118.78, 32.06, '江苏省', '南京市', '玄武区'],
  [104.07, 30.67, '四川省', '成都市', '青羊区'],
  [106.55, 29.56, '重庆市', '重庆市', '渝中区'],
  [114.31, 30.59, '湖北省', '武汉市', '江岸区'],
  [108.94, 34.34, '陕西省', '西安市', '碑林区'],
  [112.94, 28.23, '湖南省', '长沙市', '芙蓉区'],
  [117.0, 36.67, '山东省', '济南市', '历下区'],
  [123.43, 41.8, '辽宁省', '沈阳市', '和平区'],
  [102.83, 24.88, '云南省', '昆明市', '五华区'],
]

/**
 * Found by pattern, not by parsing: {'lon':113.6,'lat':34.7} gives 113.6 for lon. A missing name
 * or a space after the colon gives NaN.
 */
const numberIn = (asked: string, name: string) => Number(new RegExp(`'${name}':(-?[\\d.]+)`).exec(asked)?.[1])

app.get('/geocoder', (c) => {
  const asked = text(c.req.query('postStr'))
  const [longitude, latitude] = [numberIn(asked, 'lon'), numberIn(asked, 'lat')]
  if (Number.isNaN(longitude + latitude)) return c.json({ msg: 'error' })
  // Measured in plain degrees and without a limit, so even a far-off point gets a city.
  const distance = ([x, y]: (typeof cities)[number]) => Math.hypot(x - longitude, y - latitude)
  const [, , province, city, county] = cities.toSorted((one, other) => distance(one) - distance(other))[0]!
  // The set drops repeated names: 北京市, 北京市, 东城区 becomes 北京市东城区.
  const formatted_address = [...new Set([province, city, county])].join('')
  return c.json({ msg: 'ok', result: { formatted_address, addressComponent: { province, city, county } } })
})
