// Opens screens with sample data, for pictures of them and for the test that opens them all. A new screen adds its own;
// "PopupView.long" is the same screen with other data.
#pragma once

#include <functional>
#include <map>
#include <string>

using ViewSampleMap = std::map<std::string, std::function<void()>>;
const ViewSampleMap& ViewSamples();

// Of the folders of screens, each in a file of its own.
void AddContestSamples(ViewSampleMap& samples);
void AddDressupSamples(ViewSampleMap& samples);
void AddCareerSamples(ViewSampleMap& samples);
void AddFrameSamples(ViewSampleMap& samples);
void AddHomeSamples(ViewSampleMap& samples);
void AddStageSamples(ViewSampleMap& samples);
void AddStoreSamples(ViewSampleMap& samples);
