/*
 * Holds the catalogue of sample products and the texts and sizes that go with their shapes. A
 * product row names a shape, and that shape is the key into the size and description tables, so
 * rows of the same shape share both. Other code refers to a product by its place in the list, and
 * the seller's code is worked out from that same place. The order of the rows is therefore part of
 * the data.
 */
import type { ColourKey } from "./pictures/colours";
import type { Pattern } from "./pictures/picture";
import type { ShapeKey } from "./pictures/shapes";

/**
 * One row describes a product in several colours but with a single pattern and price, so a second
 * pattern of the same shape needs a row of its own.
 */
export interface SampleProduct {
  shape: ShapeKey;
  pattern: Pattern;
  title: string;
  /** In US dollars. */
  price: number;
  /**
   * Needs at least one entry: the sample orders take the first colour for the picture and the
   * attribute text without checking that it exists.
   */
  colours: ColourKey[];
}

/**
 * The Record type demands an entry for each shape, so a new shape does not compile until it has
 * one. An empty list means that the product has no sizes, and an order line then reads 均码.
 * Otherwise the first entry is the size that order lines show, so reordering a list changes them.
 */
export const SIZES: Record<ShapeKey, string[]> = {
  tee: ["S", "M", "L", "XL"],
  sweater: ["S", "M", "L", "XL"],
  shirt: ["S", "M", "L", "XL", "XXL"],
  dress: ["XS", "S", "M", "L"],
  trousers: ["S", "M", "L", "XL"],
  tote: [],
  backpack: [],
  sneaker: ["EU36", "EU37", "EU38", "EU39", "EU40"],
  lamp: [],
  vase: ["小号", "大号"],
  mug: ["350ml"],
  cushion: ["45x45cm", "50x50cm"],
};

/**
 * The text belongs to the shape and not to the product, so it has to suit each row of that shape:
 * the plain lamp and the checked one share a single description.
 */
export const DESCRIPTIONS: Record<ShapeKey, string> = {
  tee: "面料：95% 棉，5% 氨纶。圆领短袖，版型宽松，亲肤透气，可机洗。",
  sweater: "面料：60% 腈纶，40% 棉。绞花针织，罗纹收口，柔软不扎身，建议手洗。",
  shirt: "面料：100% 棉。翻领单排扣，胸前贴袋，可单穿或外搭。",
  dress: "面料：97% 聚酯纤维，3% 氨纶。收腰大摆，腰间蝴蝶结，垂感顺滑。",
  trousers: "面料：72% 粘纤，28% 锦纶。高腰阔腿，腰襻设计，通勤与休闲皆宜。",
  tote: "材质：加厚帆布。内有拉链暗袋，可放 14 英寸电脑，承重 10 公斤。",
  backpack: "材质：防泼水牛津布。独立电脑隔层，双向拉链，后背透气软垫。",
  sneaker: "鞋面：织物与合成革。橡胶大底，EVA 中底，轻便缓震。",
  lamp: "材质：布艺灯罩，陶瓷底座。E27 灯头，附三档调光开关，不含灯泡。",
  vase: "材质：高温陶瓷，哑光釉面。内壁防水，可插鲜花或干花。",
  mug: "材质：陶瓷。容量 350 毫升，可用于微波炉与洗碗机。",
  cushion: "面料：棉麻混纺。隐形拉链，可拆洗，不含枕芯。",
};

/**
 * Append new rows at the end. Inserting one shifts the codes of those after it, and also the
 * products that the order cases and the lost publication pick by number. Place 3, the first
 * sweater, has the code SWEATER-1004; a place past the end, such as 40, gives SAMPLE-1041 instead
 * of failing.
 */
export const SAMPLE_PRODUCTS: SampleProduct[] = [
  { shape: "dress", pattern: "leaves", title: "法式碎叶印花收腰连衣裙 无袖蝴蝶结大摆中长裙", price: 18.49, colours: ["green", "pink", "navy"] },
  { shape: "tee", pattern: "plain", title: "基础款圆领短袖T恤女 宽松百搭纯棉上衣", price: 7.99, colours: ["white", "black", "blue", "pink"] },
  { shape: "tote", pattern: "plain", title: "简约大容量帆布托特包 通勤手提单肩包", price: 12.5, colours: ["khaki", "black", "green"] },
  { shape: "sweater", pattern: "plain", title: "绞花圆领针织衫 慵懒风宽松毛衣", price: 21.99, colours: ["white", "brown", "lilac"] },
  { shape: "sneaker", pattern: "plain", title: "复古德训鞋女 系带低帮休闲板鞋", price: 27.8, colours: ["white", "blue", "red"] },
  { shape: "vase", pattern: "plain", title: "北欧哑光陶瓷花瓶 客厅干花插花摆件", price: 11.9, colours: ["orange", "white", "green"] },
  { shape: "trousers", pattern: "plain", title: "高腰垂感阔腿裤 显瘦拖地西装长裤", price: 16.79, colours: ["black", "khaki", "grey"] },
  { shape: "lamp", pattern: "plain", title: "奶油风卧室床头台灯 布艺灯罩陶瓷底座", price: 24.99, colours: ["yellow", "green", "pink"] },
  { shape: "shirt", pattern: "stripes", title: "竖纹翻领长袖衬衫 贴袋宽松通勤外搭", price: 15.6, colours: ["blue", "pink", "green"] },
  { shape: "backpack", pattern: "plain", title: "轻便防泼水双肩包 多隔层电脑书包", price: 23.4, colours: ["olive", "black", "lilac"] },
  { shape: "cushion", pattern: "check", title: "棉麻格纹抱枕套 沙发客厅靠垫套", price: 5.99, colours: ["khaki", "blue", "red"] },
  { shape: "mug", pattern: "dots", title: "波点陶瓷马克杯 情侣早餐咖啡杯", price: 6.49, colours: ["red", "yellow", "blue"] },
  { shape: "dress", pattern: "dots", title: "复古波点吊带连衣裙 高腰显瘦度假长裙", price: 19.99, colours: ["red", "black"] },
  { shape: "tee", pattern: "stripes", title: "海军风条纹短袖T恤 圆领休闲情侣款", price: 9.29, colours: ["navy", "red", "green"] },
  { shape: "sweater", pattern: "stripes", title: "撞色条纹毛衣女 秋冬套头打底针织衫", price: 22.5, colours: ["blue", "orange"] },
  { shape: "shirt", pattern: "plain", title: "纯色亚麻感衬衫男 夏季防晒薄款外套", price: 17.99, colours: ["white", "olive", "blue", "khaki"] },
  { shape: "trousers", pattern: "check", title: "英伦格纹直筒裤 高腰复古休闲长裤", price: 18.2, colours: ["brown", "grey"] },
  { shape: "tote", pattern: "stripes", title: "度假风条纹沙滩包 加厚帆布购物袋", price: 13.99, colours: ["navy", "orange"] },
  { shape: "sneaker", pattern: "check", title: "格纹帆布鞋女 学院风低帮小白鞋", price: 19.5, colours: ["grey", "pink"] },
  { shape: "vase", pattern: "leaves", title: "手绘叶纹陶瓷花瓶 中古风玄关装饰", price: 14.3, colours: ["olive", "navy"] },
  { shape: "cushion", pattern: "leaves", title: "田园植物印花抱枕套 卧室床头靠枕套", price: 6.79, colours: ["green", "yellow", "pink"] },
  { shape: "lamp", pattern: "check", title: "美式乡村格纹台灯 三档调光阅读灯", price: 26.9, colours: ["brown", "blue"] },
  { shape: "mug", pattern: "plain", title: "极简哑光马克杯 办公室大口径水杯", price: 5.8, colours: ["black", "white", "green", "orange"] },
  { shape: "backpack", pattern: "leaves", title: "植物印花双肩包 小清新学生书包", price: 20.99, colours: ["pink", "green"] },
  { shape: "dress", pattern: "plain", title: "纯色无袖伴娘小礼服 收腰蓬蓬中长裙", price: 29.99, colours: ["lilac", "pink", "blue", "black"] },
  { shape: "tee", pattern: "leaves", title: "夏威夷叶子印花短袖 沙滩度假宽松上衣", price: 10.49, colours: ["orange", "blue"] },
  { shape: "shirt", pattern: "check", title: "复古格子衬衫外套 中性风宽松长袖", price: 18.99, colours: ["red", "green", "navy"] },
  { shape: "sweater", pattern: "dots", title: "甜美波点针织毛衣 减龄圆领套头衫", price: 20.7, colours: ["pink", "white"] },
  { shape: "trousers", pattern: "stripes", title: "细条纹家居阔腿裤 柔软透气睡裤", price: 11.6, colours: ["blue", "grey"] },
  { shape: "sneaker", pattern: "dots", title: "童趣波点运动鞋 轻便软底休闲鞋", price: 22.4, colours: ["yellow", "lilac"] },
  { shape: "tote", pattern: "leaves", title: "森系叶影印花托特包 环保购物手提袋", price: 10.99, colours: ["white", "olive"] },
  { shape: "cushion", pattern: "plain", title: "纯色雪尼尔抱枕套 轻奢客厅装饰靠垫", price: 7.2, colours: ["orange", "navy", "white"] },
];

/** The seller's code of the sample product in this place of the table. */
export const sampleCode = (place: number): string => `${SAMPLE_PRODUCTS[place]?.shape.toUpperCase() ?? "SAMPLE"}-${1001 + place}`;
