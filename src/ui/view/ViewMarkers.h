// What kind of screen a view is. Views inherit these beside their base; the view controller looks at them.
#pragma once

struct IPopupView {  // waits while another popup is open
    virtual ~IPopupView() = default;
};
struct ISingletonView {  // opening one closes the one that is open
    virtual ~ISingletonView() = default;
};
struct IHUDView {  // the frame of the game: currencies above, the main buttons below
    virtual ~IHUDView() = default;
};
struct IDebugView {  // the developers' panel
    virtual ~IDebugView() = default;
};
