// The five layers that screens stand in, from the back to the front. The avatar stands between the screens.
#pragma once

enum class UILayer { Bottom = 0, Middle, Avatar, Overlay, Top };
