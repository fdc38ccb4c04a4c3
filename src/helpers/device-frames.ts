/** The devices that the phone preview can imitate, in the order of its list. */
export interface DeviceFrame {
  displayTitle: string;
  category: 'IPHONE' | 'SAMSUNG' | 'NEXUS' | 'HTC' | 'IPAD' | 'MAC';
  device: string;
  /**
   * Left out for devices without a choice of colours, such as the iPhone X, so readers must allow
   * for undefined.
   */
  colors?: DeviceColor[];
  /**
   * True for the iPhones only; the iPad in the list has false, so this does not tell whether a
   * device runs Apple software.
   */
  isIOSMobile: boolean;
}

/**
 * One finish of a device: its name and the colour value, written as "#" and six hexadecimal
 * digits.
 */
interface DeviceColor {
  colorName: string;
  hexCode: string;
}

const color = (colorName: string, hexCode: string): DeviceColor => ({ colorName, hexCode });
/**
 * These objects are shared by several devices in the list, so changing a value here changes it for
 * all of them.
 */
const black = color('black', '#2c2b2c');
const gold = color('gold', '#f1e2d0');
const silver = color('silver', '#f0f0f0');
const white = color('white', '#ffffff');
/**
 * Used by the iPhone 5C alone, which is why four of the colours are created in place; white is the
 * object that the Galaxy S5 also uses.
 */
const pastels = [color('blue', '#33a2db'), color('green', '#a1e877'), color('yellow', '#f2dc60'), color('red', '#f96b6c'), white];

// prettier-ignore
export const deviceFrameList: readonly DeviceFrame[] = [
  { displayTitle: 'iPhone X', category: 'IPHONE', device: 'iphone-x', isIOSMobile: true },
  { displayTitle: 'iPhone 8', category: 'IPHONE', device: 'iphone8', colors: [black, silver, gold], isIOSMobile: true },
  { displayTitle: 'iPhone8 Plus', category: 'IPHONE', device: 'iphone8plus', colors: [black, silver, gold], isIOSMobile: true },
  { displayTitle: 'iPhone 5S', category: 'IPHONE', device: 'iphone5s', colors: [black, silver, gold], isIOSMobile: true },
  { displayTitle: 'iPhone 5C', category: 'IPHONE', device: 'iphone5c', colors: pastels, isIOSMobile: true },
  { displayTitle: 'Samsung Galaxy Note 8', category: 'SAMSUNG', device: 'note8', isIOSMobile: false },
  { displayTitle: 'Samsung Galaxy S5', category: 'SAMSUNG', device: 's5', colors: [black, white], isIOSMobile: false },
  { displayTitle: 'Nexus 5', category: 'NEXUS', device: 'nexus5', isIOSMobile: false },
  { displayTitle: 'HTC-One', category: 'HTC', device: 'htc-one', isIOSMobile: false },
  { displayTitle: 'iPad Mini', category: 'IPAD', device: 'ipad', colors: [black, silver], isIOSMobile: false },
  { displayTitle: 'Macbook', category: 'MAC', device: 'macbook', isIOSMobile: false },
];
