// How a request to the contest server or to the cloud's profiles ended.
#pragma once

enum class NetworkStatus { SUCCESS = 0, FAIL = 1, UNKNOWN = 2 };
