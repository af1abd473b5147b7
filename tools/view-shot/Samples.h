// Opens screens with sample data, for pictures of them and for the test that opens them all. A new screen adds its own;
// "PopupView.long" is the same screen with other data.
#pragma once

#include <functional>
#include <map>
#include <string>

const std::map<std::string, std::function<void()>>& ViewSamples();
