// How a request to the contest server or to the cloud's profiles ended. UNKNOWN: there is an answer, but nobody can
// read it.
#pragma once

enum class NetworkStatus { SUCCESS = 0, FAIL = 1, UNKNOWN = 2 };
