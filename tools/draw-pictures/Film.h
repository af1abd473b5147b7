// A moving drawing as a film that phones play without effort.
#pragma once

#include <string>

class VectorPicture;

void WriteFilm(const VectorPicture& drawing, const std::string& path);
