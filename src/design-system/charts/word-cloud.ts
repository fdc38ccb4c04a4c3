/** Adds clouds of words to the chart library. They load with the first one. */
import 'echarts-wordcloud';
