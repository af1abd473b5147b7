// The products that count as new: twelve are drawn each day and stay so for two weeks.
#pragma once

// Draws those of the day anew.
void DrawDailyProducts(int day);
void DrawDailyProducts();  // today's
