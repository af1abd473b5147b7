// The picture of the look that a career was entered with. The phone that took it keeps it; on another one she puts the
// look on once more, unseen, and is photographed again.
#pragma once

#include <functional>
#include <memory>
#include <string>

class CareerInfo;

struct CareerPicture {
    // Tells the path of the picture, at once when it is there. "" when it can't be had.
    static void Find(const std::shared_ptr<CareerInfo>& info, std::function<void(const std::string& path)> found);
};
