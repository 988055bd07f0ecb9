/*
 * Registers with ECharts the chart types, components, renderer and label layout used here, so that
 * `init` is exported with them in place.
 */
import { BarChart, PieChart } from 'echarts/charts';
import { DataZoomComponent, GridComponent, LegendComponent, TooltipComponent } from 'echarts/components';
import { use } from 'echarts/core';
import { LabelLayout } from 'echarts/features';
import { CanvasRenderer } from 'echarts/renderers';

use([BarChart, PieChart, DataZoomComponent, GridComponent, LegendComponent, TooltipComponent]);
use([CanvasRenderer, LabelLayout]);

export { init } from 'echarts/core';
