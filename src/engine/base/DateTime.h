// A point in time with steps of 100 ns from the year 1, and the span between two. Comparing and subtracting look at the
// ticks alone; the kind only says how a time is written and converted.
#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

struct TimeSpan {
    int64_t ticks = 0;
    static constexpr int64_t PerSecond = 10'000'000;
    static TimeSpan FromSeconds(double s) { return {int64_t(s * PerSecond)}; }
    static TimeSpan FromMinutes(double m) { return FromSeconds(m * 60); }
    static TimeSpan FromHours(double h) { return FromSeconds(h * 3600); }
    static TimeSpan FromDays(double d) { return FromSeconds(d * 86400); }
    double TotalSeconds() const { return double(ticks) / PerSecond; }
    double TotalMinutes() const { return TotalSeconds() / 60; }
    double TotalHours() const { return TotalSeconds() / 3600; }
    double TotalDays() const { return TotalSeconds() / 86400; }
    int Days() const { return int(ticks / (PerSecond * 86400)); }
    int Hours() const { return int(ticks / (PerSecond * 3600) % 24); }
    int Minutes() const { return int(ticks / (PerSecond * 60) % 60); }
    int Seconds() const { return int(ticks / PerSecond % 60); }
    auto operator<=>(const TimeSpan&) const = default;
    friend TimeSpan operator+(TimeSpan a, TimeSpan b) { return {a.ticks + b.ticks}; }
    friend TimeSpan operator-(TimeSpan a, TimeSpan b) { return {a.ticks - b.ticks}; }
};

class DateTime {
public:
    enum class Kind { Unspecified, Utc, Local };
    struct Parts {
        int year, month, day, hour, minute, second, millisecond, dayOfYear, dayOfWeek;  // Sunday is 0
    };

    constexpr DateTime() = default;  // the smallest date
    constexpr explicit DateTime(int64_t ticks, Kind kind = Kind::Unspecified) : ticks_(ticks), kind_(kind) {}
    DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, Kind kind = Kind::Unspecified);
    static DateTime MinValue() { return {}; }
    static std::optional<DateTime> FromTicks(int64_t ticks);  // none outside the years 1 to 9999
    static DateTime UtcNow();
    static DateTime Now();

    int64_t Ticks() const { return ticks_; }
    Kind GetKind() const { return kind_; }
    Parts Split() const;
    DateTime Date() const;  // midnight of the day
    double ToUnix() const;
    DateTime ToUtc() const;    // an unspecified time counts as local
    DateTime ToLocal() const;  // an unspecified time counts as UTC
    DateTime As(Kind kind) const { return DateTime(ticks_, kind); }

    DateTime Add(TimeSpan span) const;  // throws OutOfRangeError outside the years 1 to 9999
    DateTime AddSeconds(double s) const { return Add(TimeSpan::FromSeconds(s)); }
    DateTime AddMinutes(double m) const { return Add(TimeSpan::FromMinutes(m)); }
    DateTime AddHours(double h) const { return Add(TimeSpan::FromHours(h)); }
    DateTime AddDays(double d) const { return Add(TimeSpan::FromDays(d)); }

    // yyyy MM dd HH mm ss and f to fffffff; everything else stands as written. "yyyy-MM-dd HH:mm:ss" in most places.
    std::string Format(std::string_view pattern) const;
    std::string ToText() const { return Format("yyyy-MM-dd HH:mm:ss"); }
    // Up to seven fraction digits, "Z" for UTC, the offset for local, no suffix for unspecified times.
    std::string ToIso() const;
    // ISO 8601, "yyyy-MM-dd[ HH:mm[:ss]]", "MM/dd/yyyy[ ...]" and the form of web headers ("Tue, 22 Dec 2026 ... GMT").
    static std::optional<DateTime> TryParse(std::string_view text);
    static std::optional<DateTime> TryParseExact(std::string_view text, std::string_view pattern);
    std::string ToHttp() const;

    friend std::strong_ordering operator<=>(const DateTime& a, const DateTime& b) { return a.ticks_ <=> b.ticks_; }
    friend bool operator==(const DateTime& a, const DateTime& b) { return a.ticks_ == b.ticks_; }
    friend TimeSpan operator-(const DateTime& a, const DateTime& b) { return {a.ticks_ - b.ticks_}; }
    friend DateTime operator+(const DateTime& a, TimeSpan b) { return a.Add(b); }

private:
    int64_t ticks_ = 0;
    Kind kind_ = Kind::Unspecified;
};

}  // namespace engine
