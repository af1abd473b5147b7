// What the panel with a contest's or a career's requirements is opened for.
#pragma once

enum class DetailState {
    PreDressup = 0,  // to read them
    PreSubmit = 1    // to check the look that she wears, and to send it in
};
