// Who asked for a piece of deferred work. Kept with the work at no cost, written out only when a dump or a warning
// wants to tell whose it is.
#pragma once

#include <source_location>
#include <string>

class CallSite {
public:
    CallSite(std::source_location at = std::source_location::current()) : at_(at) {}
    // "Generated from: HomeView::ShowCoins(int,float) at line 12\r\n"
    std::string Text() const;

    struct Parts {
        std::string Namespace, Type, Method, Parameters;
    };
    Parts Split() const;

private:
    std::source_location at_;
};
