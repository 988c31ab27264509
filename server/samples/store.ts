// The sample data of the store: its products, and each account's orders, favourites and payment methods.
import { orderStates } from '../../src/core/wire/store'
import { type Order, type Payments, preparingState } from '../answers/orders'
import { type ProductClass, type ProductOption, priceOf, type StoreProduct } from '../answers/store'
import { firstUserId } from '../people'
import type { Translations } from '../translations'
import type { GoodsImage } from '../web/goods'

// ---- Products. The sample shops of suppliers also sell some of them ----

/** The sets of options that sample products can have, by name. */
const optionSets: Record<string, Omit<ProductOption, 'id'>[]> = {
  none: [],
  sizes: [
    { label: 'S', plus: 0, minus: 0 },
    { label: 'M', plus: 0, minus: 0 },
    { label: 'L', plus: 0, minus: 0 },
    { label: 'XL', plus: 5, minus: 0 },
  ],
  shades: [
    { label: 'A1', plus: 0, minus: 0 },
    { label: 'A2', plus: 0, minus: 0 },
    { label: 'A3', plus: 0, minus: 0 },
    { label: 'B1', plus: 12.5, minus: 0 },
  ],
  packs: [
    { label: '× 1', plus: 0, minus: 0 },
    { label: '× 5', plus: 120, minus: 0 },
    { label: '× 10', plus: 260, minus: 20 },
  ],
  gauges: [
    { label: '27G', plus: 0, minus: 0 },
    { label: '30G', plus: 0, minus: 4 },
  ],
}

// A line without indentation is a class, and the indented lines below it are its products. Both begin with an id, a picture, and
// the names in French, Arabic and English. A class then has a description in each language. A product has a brand, a price, a
// discount, a stock, and perhaps the name of an option set. The last class is still empty.
const table = `
1 | gloves-blue | Hygiène et protection | النظافة والوقاية | Hygiene and protection | Conforme aux normes de soins. À conserver au sec, à l’abri du soleil. | مطابق للمعايير الصحية. يُحفظ في مكان جاف بعيدًا عن الشمس. | Meets the standards of care. Keep dry and out of the sun.
  101 | gloves-blue | Gants en nitrile, boîte de 100 | قفازات نتريل، علبة من 100 | Nitrile gloves, box of 100 | Medisoin | 89 | 10 | 240 | sizes
  102 | gloves-teal | Gants en latex, boîte de 100 | قفازات لاتكس، علبة من 100 | Latex gloves, box of 100 | Medisoin | 69 | 0 | 180 | sizes
  103 | gloves-pink | Gants chirurgicaux stériles, 50 paires | قفازات جراحية معقمة، 50 زوجًا | Sterile surgical gloves, 50 pairs | Atlas Pro | 210 | 0 | 35 | sizes
  104 | mask-blue | Masques chirurgicaux, boîte de 50 | كمامات جراحية، علبة من 50 | Surgical masks, box of 50 | Medisoin | 39.9 | 0 | 400 |
  105 | mask-teal | Masques FFP2, boîte de 20 | كمامات FFP2، علبة من 20 | FFP2 masks, box of 20 | Medisoin | 79 | 0 | 0 |
  106 | pump-violet | Gel hydroalcoolique, 500 ml | جل كحولي معقم، 500 مل | Hand sanitiser, 500 ml | Novadent | 45 | 5.1 | 90 |
  107 | pouch-orange | Sachets de stérilisation, 200 pièces | أكياس تعقيم، 200 قطعة | Sterilisation pouches, 200 pieces | Novadent | 75 | 0 | 120 |
  108 | glasses-teal | Lunettes de protection | نظارات واقية | Protective glasses | Atlas Pro | 55 | 0 | 60 |
2 | syringe-teal | Composites et collage | الكومبوزيت واللصق | Composites and bonding | Teinte stable et polissage facile. Une notice accompagne chaque boîte. | لون ثابت وتلميع سهل. تجد دليل الاستعمال في كل علبة. | Stable shade, easy to polish. Instructions come with every box.
  110 | syringe-teal | Composite nano-hybride, seringue de 4 g | كومبوزيت نانو هجين، محقنة 4 غ | Nano-hybrid composite, 4 g syringe | Blancor | 189 | 20 | 75 | shades
  111 | syringe-violet | Composite fluide, 2 seringues | كومبوزيت سائل، محقنتان | Flowable composite, 2 syringes | Blancor | 165 | 0 | 42 | shades
  112 | syringe-blue | Gel de mordançage 37 % | جل تخريش 37 % | Etching gel 37 % | Blancor | 48 | 0 | 130 |
  113 | bottle-orange | Adhésif universel, 5 ml | لاصق شامل، 5 مل | Universal adhesive, 5 ml | Novadent | 320 | 0 | 28 |
  114 | box-blue | Ciment verre ionomère | إسمنت زجاجي أيونومري | Glass ionomer cement | Dentalis | 240 | 0 | 33 |
  115 | tube-pink | Ciment provisoire sans eugénol | إسمنت مؤقت بدون أوجينول | Temporary cement, eugenol-free | Dentalis | 95 | 0 | 51 |
  116 | bottle-teal | Silane pour céramique | سيلان للسيراميك | Silane for ceramics | Blancor | 130 | 0 | 17 |
  117 | lamp-olive | Embouts de lampe, lot de 3 | رؤوس مصباح، مجموعة من 3 | Lamp tips, set of 3 | Novadent | 85 | 0 | 24 |
3 | tray-pink | Empreinte | طبعات الأسنان | Impressions | Prise rapide et détails nets, pour toutes les techniques. | تصلب سريع وتفاصيل دقيقة لكل التقنيات. | Sets fast and shows every detail, whatever the technique.
  119 | bag-pink | Alginate chromatique, 453 g | ألجينات متغير اللون، 453 غ | Chromatic alginate, 453 g | Dentalis | 62 | 0 | 210 |
  120 | tubs-teal | Silicone putty, 2 × 250 ml | سيليكون بوتي، 2 × 250 مل | Putty silicone, 2 × 250 ml | Dentalis | 390 | 40 | 26 |
  121 | syringe-pink | Silicone fluide, 2 cartouches | سيليكون سائل، خرطوشتان | Light-body silicone, 2 cartridges | Dentalis | 280 | 0 | 31 |
  122 | tray-pink | Porte-empreintes perforés | ملاعق طبع مثقبة | Perforated impression trays | Atlas Pro | 35 | 0 | 88 | sizes
  123 | tray-blue | Porte-empreintes jetables, lot de 10 | ملاعق طبع أحادية الاستعمال، 10 قطع | Disposable trays, set of 10 | Atlas Pro | 58 | 0 | 64 | sizes
  124 | wax-pink | Cire d’occlusion | شمع الإطباق | Bite wax | Novadent | 42 | 0 | 70 |
  125 | bottle-violet | Adhésif pour porte-empreinte | لاصق ملاعق الطبع | Tray adhesive | Dentalis | 88 | 0 | 19 |
  126 | tubs-orange | Silicone d’occlusion | سيليكون الإطباق | Bite registration silicone | Dentalis | 175 | 0 | 0 |
4 | files-olive | Endodontie | علاج الجذور | Endodontics | Emballage stérile. Longueur 25 mm, sauf mention contraire. | تغليف معقم. الطول 25 مم ما لم يُذكر غير ذلك. | Sterile packaging. 25 mm long unless stated otherwise.
  128 | files-olive | Limes K, boîte de 6 | مبارد K، علبة من 6 | K files, box of 6 | Atlas Pro | 49 | 0 | 160 |
  129 | files-blue | Limes rotatives nickel-titane | مبارد دوارة نيكل تيتان | Rotary nickel-titanium files | Atlas Pro | 260 | 30 | 45 | packs
  130 | files-orange | Limes H, boîte de 6 | مبارد H، علبة من 6 | H files, box of 6 | Atlas Pro | 49 | 0 | 95 |
  131 | box-pink | Pointes de gutta-percha | أقماع الغوتابيركا | Gutta-percha points | Novadent | 65 | 0 | 110 |
  132 | cartridges-teal | Pointes de papier, boîte de 200 | أقماع ورقية، علبة من 200 | Paper points, box of 200 | Novadent | 55 | 0 | 105 |
  133 | syringe-olive | Hydroxyde de calcium | هيدروكسيد الكالسيوم | Calcium hydroxide | Dentalis | 78 | 0 | 37 |
  134 | bottle-blue | Hypochlorite de sodium, 500 ml | هيبوكلوريت الصوديوم، 500 مل | Sodium hypochlorite, 500 ml | Medisoin | 34.5 | 0 | 84 |
  135 | device-violet | Localisateur d’apex | جهاز تحديد ذروة الجذر | Apex locator | Novadent | 2450 | 0 | 6 |
5 | burs-blue | Fraises et polissage | السنابل والتلميع | Burs and polishing | Autoclavable à 135 °C. | يتحمل التعقيم عند 135 درجة. | Can be autoclaved at 135 °C.
  137 | burs-blue | Fraises diamantées, coffret de 10 | سنابل ماسية، علبة من 10 | Diamond burs, set of 10 | Atlas Pro | 145 | 0 | 58 |
  138 | burs-teal | Fraises en carbure de tungstène | سنابل كربيد التنغستن | Tungsten carbide burs | Atlas Pro | 118 | 0 | 47 |
  139 | burs-violet | Fraises chirurgicales | سنابل جراحية | Surgical burs | Atlas Pro | 175 | 15 | 22 |
  140 | burs-orange | Fraises de laboratoire | سنابل المختبر | Laboratory burs | Dentalis | 210 | 0 | 18 |
  141 | discs-violet | Disques à polir, 60 pièces | أقراص تلميع، 60 قطعة | Polishing discs, 60 pieces | Blancor | 225 | 0 | 29 |
  142 | discs-teal | Disques diamantés | أقراص ماسية | Diamond discs | Blancor | 190 | 0 | 13 |
  143 | tube-orange | Pâte prophylactique à la menthe | معجون تنظيف بالنعناع | Mint prophylaxis paste | Novadent | 59 | 0 | 77 |
  144 | tube-teal | Pâte à polir pour composites | معجون تلميع الكومبوزيت | Composite polishing paste | Blancor | 98 | 0 | 34 |
6 | mirror-teal | Instruments | الأدوات | Instruments | Acier inoxydable, garanti deux ans. | فولاذ مقاوم للصدأ بضمان سنتين. | Stainless steel, with a two-year guarantee.
  146 | mirror-teal | Miroirs nº 4, lot de 12 | مرايا رقم 4، مجموعة من 12 | Mirrors no. 4, set of 12 | Atlas Pro | 96 | 0 | 66 |
  147 | mirror-pink | Miroir anti-buée avec manche | مرآة مضادة للضباب بمقبض | Anti-fog mirror with handle | Atlas Pro | 45 | 0 | 39 |
  148 | tweezers-teal | Précelles à bouts fins | ملقط بأطراف دقيقة | Fine-point tweezers | Atlas Pro | 52 | 0 | 48 |
  149 | tweezers-violet | Précelles chirurgicales | ملقط جراحي | Surgical tweezers | Atlas Pro | 74 | 0 | 25 |
  150 | forceps-teal | Davier pour molaires supérieures | كلابة الأضراس العلوية | Forceps for upper molars | Dentalis | 280 | 30 | 11 |
  151 | forceps-orange | Davier pour incisives | كلابة القواطع | Forceps for incisors | Dentalis | 265 | 0 | 9 |
  152 | forceps-blue | Porte-aiguille | حامل الإبر | Needle holder | Dentalis | 155 | 0 | 16 |
  153 | box-teal | Cassette pour 8 instruments | علبة لثماني أدوات | Cassette for 8 instruments | Novadent | 340 | 0 | 7 |
7 | cartridges-blue | Anesthésie | التخدير | Anaesthesia | Réservé aux professionnels de santé. | مخصص لمهنيي الصحة. | For health professionals only.
  155 | cartridges-blue | Articaïne 4 %, 50 cartouches | أرتيكايين 4 %، 50 خرطوشة | Articaine 4 %, 50 cartridges | Medisoin | 310 | 0 | 82 |
  156 | cartridges-pink | Mépivacaïne 3 %, 50 cartouches | ميبيفاكايين 3 %، 50 خرطوشة | Mepivacaine 3 %, 50 cartridges | Medisoin | 295 | 0 | 40 |
  157 | cartridges-violet | Lidocaïne 2 %, 50 cartouches | ليدوكايين 2 %، 50 خرطوشة | Lidocaine 2 %, 50 cartridges | Medisoin | 240 | 25 | 65 |
  158 | syringe-orange | Seringue à cartouche | محقنة خراطيش | Cartridge syringe | Atlas Pro | 135 | 0 | 21 |
  159 | box-violet | Aiguilles courtes, boîte de 100 | إبر قصيرة، علبة من 100 | Short needles, box of 100 | Medisoin | 48 | 0 | 140 | gauges
  160 | box-orange | Aiguilles longues, boîte de 100 | إبر طويلة، علبة من 100 | Long needles, box of 100 | Medisoin | 48 | 0 | 98 | gauges
  161 | tube-violet | Gel anesthésiant à la cerise | جل مخدر بنكهة الكرز | Cherry anaesthetic gel | Novadent | 67 | 0 | 44 |
  162 | pump-teal | Spray anesthésiant | بخاخ مخدر | Anaesthetic spray | Novadent | 92 | 0 | 3 |
8 | brackets-violet | Orthodontie | تقويم الأسنان | Orthodontics | Fente .022, selon la prescription la plus courante. | شق 0.022 وفق الوصفة الأكثر شيوعًا. | .022 slot, in the most common prescription.
  164 | brackets-violet | Brackets en métal, coffret | حاصرات معدنية، علبة | Metal brackets, set | Orthélia | 220 | 0 | 52 |
  165 | brackets-teal | Brackets en céramique, coffret | حاصرات خزفية، علبة | Ceramic brackets, set | Orthélia | 690 | 70 | 14 |
  166 | wire-orange | Arcs nickel-titane, lot de 10 | أسلاك نيكل تيتان، 10 قطع | Nickel-titanium archwires, set of 10 | Orthélia | 125 | 0 | 61 |
  167 | wire-teal | Arcs en acier, lot de 10 | أسلاك فولاذية، 10 قطع | Steel archwires, set of 10 | Orthélia | 75 | 0 | 73 |
  168 | forceps-pink | Pince à arcs | كماشة الأسلاك | Archwire pliers | Orthélia | 360 | 0 | 8 |
  169 | box-olive | Élastiques, 50 sachets | مطاطات، 50 كيسًا | Elastics, 50 bags | Orthélia | 140 | 0 | 36 |
  170 | wax-teal | Cire de confort | شمع الراحة | Relief wax | Orthélia | 12 | 0 | 300 |
  171 | tube-blue | Colle pour brackets | لاصق الحاصرات | Bracket adhesive | Orthélia | 285 | 0 | 20 |
9 | handpiece-teal | Équipement | التجهيزات | Equipment | Livré avec sa notice et un certificat de garantie de deux ans. | يُسلَّم مع دليل الاستعمال وشهادة ضمان لسنتين. | Comes with its manual and a two-year guarantee.
  173 | handpiece-teal | Contre-angle 1:1 | قبضة منحنية 1:1 | Contra-angle 1:1 | Novadent | 1290 | 0 | 12 |
  174 | handpiece-blue | Turbine avec lumière | توربين مضيء | Turbine with light | Novadent | 1850 | 150 | 9 |
  175 | handpiece-orange | Pièce à main droite | قبضة مستقيمة | Straight handpiece | Novadent | 980 | 0 | 0 |
  176 | lamp-teal | Lampe à photopolymériser | مصباح البلمرة الضوئية | Curing lamp | Blancor | 1450 | 0 | 15 |
  177 | autoclave-teal | Autoclave classe B, 18 litres | جهاز تعقيم فئة B، سعة 18 لترًا | Class B autoclave, 18 litres | Medisoin | 24900 | 1900 | 2 |
  178 | device-teal | Détartreur à ultrasons | جهاز إزالة الجير بالموجات فوق الصوتية | Ultrasonic scaler | Novadent | 3200 | 0 | 5 |
  179 | device-orange | Moteur d’endodontie | محرك علاج الجذور | Endodontic motor | Novadent | 4100 | 0 | 4 |
  180 | autoclave-blue | Bac à ultrasons, 3 litres | حوض الموجات فوق الصوتية، 3 لترات | Ultrasonic cleaner, 3 litres | Medisoin | 1680 | 0 | 6 |
10 | teeth-blue | Laboratoire | المختبر | Laboratory | Qualité de laboratoire, lots contrôlés. | جودة المختبرات، ودفعات مراقبة. | Laboratory quality, every batch checked.
  182 | teeth-blue | Dents en résine, garniture complète | أسنان راتنجية، طقم كامل | Resin teeth, full set | Blancor | 115 | 0 | 90 | shades
  183 | teeth-pink | Dents antérieures, lot de 6 | أسنان أمامية، 6 قطع | Front teeth, set of 6 | Blancor | 38 | 0 | 150 | shades
  184 | bag-olive | Plâtre extra-dur, 5 kg | جبس فائق الصلابة، 5 كغ | Extra-hard plaster, 5 kg | Dentalis | 95 | 0 | 80 |
  185 | bag-teal | Revêtement pour coulée, 6 kg | مادة كسوة للصب، 6 كغ | Casting investment, 6 kg | Dentalis | 410 | 0 | 23 |
  186 | wax-violet | Cire à modeler, 500 g | شمع التشكيل، 500 غ | Modelling wax, 500 g | Dentalis | 86 | 6 | 55 |
  187 | tubs-blue | Résine autopolymérisable | راتنج ذاتي البلمرة | Self-curing resin | Blancor | 330 | 0 | 27 |
  188 | bottle-olive | Isolant plâtre-résine, 1 litre | عازل الجبس والراتنج، لتر واحد | Plaster separator, 1 litre | Dentalis | 72 | 0 | 46 |
  189 | tubs-violet | Gencive artificielle | لثة صناعية | Artificial gum | Blancor | 270 | 0 | 10 |
11 | box-teal | Implantologie | زراعة الأسنان | Implantology |  |  |
`

/**
 * Takes the three texts in the fixed order French, Arabic, English, so callers must keep that
 * order. An entry that is absent becomes '', which means the result has a string for each language
 * even when the array is short. Entries after the third are ignored.
 */
const toTranslations = ([fr = '', ar = '', en = '']: string[]): Translations => {
  // A number and its percent sign stay on one line. In English, there is no space between them.
  const joinPercent = (text: string, space: string) => text.replace(/ (?=%)/g, space)
  // The lookahead matches the space before a percent sign but not the sign itself, so just the
  // space is replaced. "Gel de mordançage 37 %" keeps its look with a no-break space, while
  // "Etching gel 37 %" becomes "Etching gel 37%". Texts without a space before "%" come through
  // unchanged.
  return { fr: joinPercent(fr, '\u00a0'), ar: joinPercent(ar, '\u00a0'), en: joinPercent(en, '') }
}

/**
 * Expects the trimmed cells of a line without indentation. The first five are the id, the picture
 * and the names, and whatever follows is collected as the descriptions, again in French, Arabic
 * and English. The line of class 11 ends in three empty cells, so its descriptions are all ''. The
 * cast on the picture checks nothing when the code runs, so a new line needs a picture name that
 * belongs to GoodsImage.
 */
const parseClass = ([id = '', picture, fr = '', ar = '', en = '', ...descriptions]: string[]): ProductClass => ({
  id,
  names: toTranslations([fr, ar, en]),
  picture: picture as GoodsImage,
  about: toTranslations(descriptions),
})

/**
 * The class id comes in as an argument because a product line doesn't name its class. The product
 * id feeds two other values. It is the number of minutes after midnight UTC on 1 September 2026
 * (month 8 counts from zero), so 101 gives 2026-09-01T01:41:00.000Z; an id that isn't a number
 * would make toISOString throw. It also begins the option ids: the four sizes of product 101
 * become 1011 to 1014. These stay unique while product ids have three digits and a set has fewer
 * than ten options.
 */
const parseProduct = (cells: string[], classId: string): StoreProduct => {
  // The names here follow the order of the columns, so a new column in the table must be added at
  // the same place in this list. Price, discount and stock have no default: an empty cell would
  // turn into 0, but an absent one into NaN. A line that ends in "|" gives '' as its option set,
  // and the `||` below turns that into 'none', which `??` would not do. A set name that isn't in
  // optionSets makes the call to map fail.
  const [id = '', picture, fr = '', ar = '', en = '', brand = '', price, discount, stock, optionSetName] = cells
  return {
    id,
    class: classId,
    names: toTranslations([fr, ar, en]),
    picture: picture as GoodsImage,
    brand,
    price: Number(price),
    discount: Number(discount),
    stock: Number(stock),
    // Each product is a minute newer than the one with the previous id.
    added: new Date(Date.UTC(2026, 8, 1, 0, Number(id))).toISOString(),
    options: optionSets[optionSetName || 'none']!.map((option, index) => ({ id: `${id}${index + 1}`, ...option })),
  }
}

/**
 * Parses the whole table again on each call, so callers get their own objects and can change them
 * without affecting one another. The sample shops and sampleStore both call it and therefore hold
 * equal but separate products. The trim before the split matters: the text starts with a line
 * break, and without the trim the empty first line would be read as a class with an empty id.
 */
export const sampleProducts = () => {
  const classes: ProductClass[] = []
  const products: StoreProduct[] = []
  for (const line of table.trim().split('\n')) {
    // There is no way to escape the separator, so a name or description can't contain "|". Only
    // the cells are trimmed; the line itself keeps its leading spaces, because the next step needs
    // them to tell products from classes.
    const cells = line.split('|').map(cell => cell.trim())
    // A product joins the class that was added last, so the order of lines decides the class: 101
    // comes below class 1 and gets '1'. The indentation must be spaces, as a tab would make the
    // line a class. The table has to open with a class, because the trim above would strip the
    // indentation of a product in that place. This is also why a class exists by the time the
    // first product is parsed.
    if (line.startsWith(' ')) products.push(parseProduct(cells, classes.at(-1)!.id))
    else classes.push(parseClass(cells))
  }
  // Both lists keep the order of the table. Products point to their class by id and aren't nested
  // in it, so class 11 is present although no product refers to it. The order matters to the
  // sample shops: they number their products by position, so product 119, the first one of the
  // first shop, gets the id 2000 there. Moving or inserting a line shifts such ids.
  return { classes, products }
}

// ---- Orders, favourites and payment methods ----

/** Each of the first sample user's practices and laboratories has placed these orders, the latest first. */
const orders: Pick<Order, 'state' | 'product' | 'quantity' | 'mode' | 'date'>[] = [
  { state: orderStates.sent, product: '102', quantity: 1, mode: 'Especes', date: '28/09/2026 10:15' },
  { state: preparingState, product: '114', quantity: 2, mode: 'Credit', date: '25/09/2026 11:15' },
  { state: orderStates.inDelivery, product: '126', quantity: 3, mode: 'Especes', date: '22/09/2026 12:15' },
  { state: orderStates.problem, product: '139', quantity: 1, mode: 'Credit', date: '19/09/2026 13:15' },
  { state: orderStates.delivered, product: '151', quantity: 2, mode: 'Especes', date: '16/09/2026 14:15' },
  { state: orderStates.delivered, product: '164', quantity: 3, mode: 'Credit', date: '13/09/2026 15:15' },
]

/**
 * Turns the shared list into the orders of one account. The list starts with the latest order, so
 * ids count down from latestId: 810 gives 810, 809 and so on to 805. The calls below are ten
 * apart, so a list of up to ten orders can't produce the same id for two accounts.
 */
const createOrders = (account: string, latestId: number, products: StoreProduct[]) =>
  orders.map((order, index): Order => {
    // Each product id in the list of orders must exist in the table, or reading the options on the
    // next line throws. Stock plays no part here: product 126 has a stock of 0 and is still
    // ordered.
    const product = products.find(({ id }) => id === order.product)!
    // Picks the first option of the product's set, so product 102 is ordered in size "S". The
    // other ordered products have no options and get ''.
    const option = product.options[0]?.label ?? ''
    // The spread copies the shared entry, so the accounts don't share order objects. The field
    // `product` remains the id from that entry, not the object found above. The unit price is
    // worked out from the product alone and isn't multiplied by the quantity.
    return { ...order, id: `${latestId - index}`, account, user: firstUserId, option, unitPrice: priceOf(product) }
  })

/**
 * The lists are flat and linked by ids: a product names its class, and orders and favourites name
 * their product. Changing an id in the table therefore means changing it in the sample orders and
 * favourites too.
 */
interface StoreData {
  classes: ProductClass[]
  products: StoreProduct[]
  /**
   * Grouped by account, with the latest order first within each group, so the list as a whole
   * isn't sorted by date. The dates are text that starts with the day, and comparing them as
   * strings doesn't put them in order of time across months.
   */
  orders: Order[]
  /**
   * These belong to a user and carry no account, unlike orders, which have both.
   */
  favourites: { id: string; user: string; product: string }[]
  /** The payment methods of each account, by account id. Accounts without an entry have none. */
  payments: Record<string, Payments>
}

/**
 * Builds a new store on each call. The products are parsed once and passed to createOrders, so the
 * unit prices come from the same objects that are returned. Accounts 1 to 4 get the same six
 * orders under different ids, from 805–810 for the first to 835–840 for the last. Their payment
 * methods differ on purpose of variety: account 1 has credit with a limit, account 2 is suspended,
 * account 3 has no entry, and account 4 has credit without a limit, and cards.
 */
export const sampleStore = (): StoreData => {
  const { classes, products } = sampleProducts()
  return {
    classes,
    products,
    orders: [
      ...createOrders('1', 810, products),
      ...createOrders('2', 820, products),
      ...createOrders('3', 830, products),
      ...createOrders('4', 840, products),
    ],
    favourites: [
      { id: '1', user: firstUserId, product: '101' },
      { id: '2', user: firstUserId, product: '112' },
      { id: '3', user: firstUserId, product: '144' },
    ],
    payments: {
      '1': { cash: true, credit: { limit: 20_000, used: 7000 } },
      '2': { suspended: true, cash: true },
      '4': { cash: true, credit: { used: 0 }, cards: true },
    },
  }
}
