/** What Marigold Stores sell: by catalogue and kind the title, drawing, colour, price and a line about it. */
import type { GoodsTable } from './goods-table';

// prettier-ignore
export const marigoldGoods: GoodsTable = {
  'Food and drink': {
    'Coffee and tea': [
      ['House blend, whole bean 500 g', 'bag', '7d5233', 9.9, 'Round and chocolaty, roasted every week.'],
      ['Single origin Huehuetenango 250 g', 'bag', 'd9574a', 8.5, 'Red fruit and cocoa from the highlands.'],
      ['Decaf mountain water 250 g', 'bag', '2f8f9d', 8.9, 'All of the taste, none of the racing heart.'],
      ['Filter ground no. 4, 500 g', 'bag', 'b07a45', 9.2, 'Ground for paper filters.'],
      ['Earl Grey, 40 sachets', 'box', '2f3a56', 5.4, 'Black tea with bergamot.'],
      ['Verbena and mint, loose 60 g', 'jar', '3aa76d', 6.8, 'From the hills of Drôme.'],
      ['Rooibos orange, 40 sachets', 'box', 'd99a3d', 5.2, 'No caffeine, a little sweet.'],
    ],
    'Pantry': [
      ['Acacia honey 375 g', 'jar', 'fcae49', 7.6, 'Light, runny, slow to set.'],
      ['Chestnut honey 375 g', 'jar', '7d5233', 7.9, 'Dark and a touch bitter.'],
      ['Apricot jam 320 g', 'jar', 'd99a3d', 4.3, 'Two thirds fruit, one third sugar.'],
      ['Raspberry jam 320 g', 'jar', 'fc459e', 4.5, 'With the seeds left in.'],
      ['Fig chutney 200 g', 'jar', '7b4a6a', 4.9, 'For cheese and cold meat.'],
      ['Olive oil, first press 750 ml', 'bottle', '8fbf5a', 14.5, 'Green, peppery, from Nyons.'],
      ['Cider vinegar 500 ml', 'bottle', 'b07a45', 4.1, 'Unfiltered.'],
      ['Buckwheat pasta 400 g', 'bag', 'b07a45', 3.6, 'Cooks in eight minutes.'],
      ['Green lentils 500 g', 'bag', '3aa76d', 3.2, 'They keep their shape.'],
      ['Sea salt with herbs 150 g', 'jar', '276ef1', 5.7, 'From the pans of Guérande.'],
    ],
    'Fresh': [
      ['Country loaf 800 g', 'bread', 'c98a52', 4.6, 'Sourdough, baked in the shop.'],
      ["Baker's rolls", 'bread', '7d5233', 4.2, 'Six rolls with rye & seeds.'],
      ['Comté, 12 months, 200 g', 'cheese', 'fcae49', 6.9, 'Cut from the wheel.'],
      ['Tomme de Savoie 250 g', 'cheese', 'd9ad6b', 5.8, 'Mild, with a grey rind.'],
      ['Basil in a pot', 'plant', 'd9574a', 2.9, 'Water from below.'],
    ],
    'Drinks': [
      ['Apple juice, cloudy 1 l', 'bottle', 'd99a3d', 3.4, 'Pressed from windfalls.'],
      ['Ginger lemonade 330 ml', 'bottle', 'fcae49', 2.6, 'Sharp enough to wake you.'],
      ['Sparkling elderflower 750 ml', 'bottle', '8fbf5a', 4.8, 'For toasts without a headache.'],
      ['Tomato juice 250 ml', 'bottle', 'd9574a', 2.2, 'Salted with restraint.'],
      ['Pear cider 750 ml', 'bottle', '3aa76d', 5.9, 'Dry, with small bubbles.'],
    ],
  },
  'Home': {
    'Table': [
      ['Stoneware mug, lilac', 'mug', '7577ff', 12, 'Holds 350 ml; likes the dishwasher.'],
      ['Stoneware mug, moss', 'mug', '3aa76d', 12, 'Holds 350 ml; likes the dishwasher.'],
      ['Stoneware mug, clay', 'mug', 'd9574a', 12, 'Holds 350 ml; likes the dishwasher.'],
      ['Picnic basket', 'basket', 'b07a45', 49, 'Willow, with room for four.'],
      ['Shopping basket, small', 'basket', '2f8f9d', 24, 'Folds flat.'],
    ],
    'Living': [
      ['Reading lamp', 'lamp', 'fcae49', 59, 'Warm light, cotton shade.'],
      ['Bedside lamp, green', 'lamp', '3aa76d', 45, 'Dims by touch.'],
      ['Cushion, striped', 'cushion', 'fc459e', 22, 'Recycled cotton, 45 × 45 cm.'],
      ['Cushion, indigo', 'cushion', '276ef1', 22, 'Recycled cotton, 45 × 45 cm.'],
      ['Snake plant', 'plant', '7577ff', 18, 'Survives holidays.'],
      ['Candle, fig leaf', 'candle', '8fbf5a', 16, 'Burns for 40 hours.'],
      ['Candle, sea air', 'candle', '276ef1', 16, 'Burns for 40 hours.'],
      ['Candle, orange and clove', 'candle', 'd99a3d', 16, 'Burns for 40 hours.'],
    ],
    'Bath': [
      ['Olive soap 150 g', 'soap', '8fbf5a', 4.9, 'Four ingredients.'],
      ['Lavender soap 150 g', 'soap', '7577ff', 4.9, 'With flowers from the plateau.'],
      ['Oat soap 150 g', 'soap', 'd9ad6b', 4.9, 'Scrubs a little.'],
      ['Shampoo refill 1 l', 'bottle', '2f8f9d', 11.5, 'Bring your bottle back.'],
    ],
  },
};
