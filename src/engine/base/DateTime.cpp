/*
 * Converts between a tick count (100 ns steps from 0001-01-01), calendar fields and text. Calendar
 * arithmetic runs over a day number that DayNumber builds and Split takes apart again, while the
 * system's time zone rules come in through localtime_r and mktime. Writing goes through Format,
 * which ToIso and ToHttp call with fixed patterns. Reading goes through a Reader that eats the
 * text piece by piece and remembers a failure, so the parsers can run on without checking each
 * step; Made then decides whether a time comes out.
 */
#include "engine/base/DateTime.h"

#include <time.h>

#include <charconv>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"

namespace engine {

static constexpr int64_t PerDay = 86400 * TimeSpan::PerSecond;
static constexpr int64_t UnixEpochDays = 719162;  // from 0001-01-01 to 1970-01-01
// The last tick of 9999-12-31: 3652059 days lie between 0001-01-01 and 10000-01-01, and one tick
// less stays inside the year 9999.
static constexpr int64_t MaxTicks = 3652059 * PerDay - 1;
static constexpr const char* MonthNames[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                             "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
// Sunday must come first, since Format indexes this with the dayOfWeek from Split.
static constexpr const char* DayNames[] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};

// Days since 0001-01-01, which is day 0. The chrono calendar counts from 1970, so the epoch's own
// day number is added; the date must exist.
static int64_t DayNumber(int year, int month, int day) {
    std::chrono::sys_days days{std::chrono::year(year) / month / day};
    return days.time_since_epoch().count() + UnixEpochDays;
}

// date.ok() knows the month lengths and leap years, so 2026-02-29 is refused. A second of 60 is
// refused too, which leaves no room for leap seconds.
static bool Valid(int year, int month, int day, int hour, int minute, int second) {
    std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(unsigned(month)),
                                     std::chrono::day(unsigned(day))};
    return year >= 1 && year <= 9999 && month > 0 && day > 0 && date.ok() && hour >= 0 && hour < 24 && minute >= 0 &&
           minute < 60 && second >= 0 && second < 60;
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, Kind kind) : kind_(kind) {
    if (!Valid(year, month, day, hour, minute, second)) throw OutOfRangeError("The date doesn't exist.");
    ticks_ = DayNumber(year, month, day) * PerDay + (hour * 3600 + minute * 60 + second) * TimeSpan::PerSecond;
}

DateTime DateTime::UtcNow() {
    auto now = std::chrono::system_clock::now().time_since_epoch();
    // Nanoseconds to ticks: one tick is 100 ns.
    int64_t ticks = std::chrono::duration_cast<std::chrono::nanoseconds>(now).count() / 100;
    return DateTime(UnixEpochDays * PerDay + ticks, Kind::Utc);
}
DateTime DateTime::Now() {
    return UtcNow().ToLocal();
}
double DateTime::ToUnix() const {
    return double(ticks_ - UnixEpochDays * PerDay) / TimeSpan::PerSecond;
}

// Whole days give the date and the remainder gives the time of day. Day 0 was a Monday, hence day
// + 1 for a week in which Sunday is 0: 1970-01-01 is day 719162, and 719163 % 7 = 4, a Thursday.
DateTime::Parts DateTime::Split() const {
    int64_t day = ticks_ / PerDay, rest = ticks_ % PerDay;
    std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(day - UnixEpochDays))};
    int year = int(date.year());
    int second = int(rest / TimeSpan::PerSecond);
    return {year,
            int(unsigned(date.month())),
            int(unsigned(date.day())),
            second / 3600,
            second / 60 % 60,
            second % 60,
            int(rest % TimeSpan::PerSecond / 10000),
            int(day - DayNumber(year, 1, 1)) + 1,
            int((day + 1) % 7)};
}
DateTime DateTime::Date() const {
    return DateTime(ticks_ - ticks_ % PerDay, kind_);
}

std::optional<DateTime> DateTime::FromTicks(int64_t ticks) {
    return ticks >= 0 && ticks <= MaxTicks ? std::optional(DateTime(ticks)) : std::nullopt;
}

DateTime DateTime::Add(TimeSpan span) const {
    int64_t ticks;
    // The builtin catches a sum that leaves 64 bits, which the range check after it could not see.
    if (__builtin_add_overflow(ticks_, span.ticks, &ticks) || ticks < 0 || ticks > MaxTicks) {
        throw OutOfRangeError("The added or subtracted value results in an un-representable DateTime.");
    }
    return DateTime(ticks, kind_);
}

DateTime DateTime::ToLocal() const {
    if (kind_ == Kind::Local) return *this;
    // floor rather than a plain cast, which would round towards zero: half a second before 1970
    // belongs to second -1, not to second 0.
    time_t at = time_t(std::floor(ToUnix()));
    tm local{};
    localtime_r(&at, &local);
    // tm_gmtoff is the offset in seconds east of UTC at that very instant, daylight saving
    // included. Clamping keeps times close to either end of the range representable instead of
    // throwing.
    return DateTime(std::clamp<int64_t>(ticks_ + local.tm_gmtoff * TimeSpan::PerSecond, 0, MaxTicks), Kind::Local);
}
DateTime DateTime::ToUtc() const {
    if (kind_ == Kind::Utc) return *this;
    Parts p = Split();
    tm local{};
    local.tm_year = p.year - 1900;
    local.tm_mon = p.month - 1;
    local.tm_mday = p.day;
    local.tm_hour = p.hour;
    local.tm_min = p.minute;
    local.tm_sec = p.second;
    // A negative value makes mktime find out by itself whether daylight saving applies at that
    // local time.
    local.tm_isdst = -1;
    time_t at = mktime(&local);
    // mktime works in whole seconds, so the fraction is carried over from the original ticks.
    int64_t ticks = (UnixEpochDays * 86400 + int64_t(at)) * TimeSpan::PerSecond + ticks_ % TimeSpan::PerSecond;
    return DateTime(std::clamp<int64_t>(ticks, 0, MaxTicks), Kind::Utc);
}

std::string DateTime::Format(std::string_view pattern) const {
    Parts p = Split();
    std::string text;
    // Pads with zeros up to the width but never cuts: 7 in width 2 gives "07", 2026 in width 1
    // stays "2026".
    auto number = [&](int64_t value, size_t width) {
        char digits[20];
        size_t count = size_t(std::to_chars(digits, std::end(digits), value).ptr - digits);
        text.append(count < width ? width - count : 0, '0').append(digits, count);
    };
    // Takes the pattern in runs of one repeated character; the length of the run picks the width
    // or, for M and d from three on, the short name.
    for (size_t i = 0; i < pattern.size();) {
        char c = pattern[i];
        size_t run = 1;
        while (i + run < pattern.size() && pattern[i + run] == c) ++run;
        switch (c) {
            case 'y':
                number(run <= 2 ? p.year % 100 : p.year, run);
                break;
            case 'M':
                if (run >= 3)
                    text += MonthNames[p.month - 1];
                else
                    number(p.month, run);
                break;
            case 'd':
                if (run >= 3)
                    text += DayNames[p.dayOfWeek];
                else
                    number(p.day, run);
                break;
            case 'H':
                number(p.hour, run);
                break;
            case 'h':
                // Maps 0 to 12, 12 to 12 and 13 to 1.
                number((p.hour + 11) % 12 + 1, run);
                break;
            case 'm':
                number(p.minute, run);
                break;
            case 's':
                number(p.second, run);
                break;
            case 't':
                text += p.hour < 12 ? "AM" : "PM";
                break;
            case 'f': {
                // Adding a full second puts a 1 in front that keeps the leading zeros: 500 ticks
                // become "10000500", then "0000500". Shorter runs cut digits off and don't round.
                std::string digits = std::to_string(ticks_ % TimeSpan::PerSecond + TimeSpan::PerSecond).substr(1);
                text += digits.substr(0, std::min<size_t>(run, 7));
                break;
            }
            // Quoted text is copied as it stands. The run is replaced so that the loop goes on
            // behind the closing quote; without one, the rest of the pattern is copied.
            case '\'': {
                size_t end = pattern.find('\'', i + 1);
                if (end == std::string_view::npos) end = pattern.size();
                text += pattern.substr(i + 1, end - i - 1);
                run = end + 1 - i;
                break;
            }
            default:
                text.append(run, c);
        }
        i += run;
    }
    return text;
}

std::string DateTime::ToIso() const {
    std::string text = Format("yyyy-MM-dd'T'HH:mm:ss");
    // A remainder other than zero has a nonzero digit, so stripping the trailing zeros stops
    // before the string is empty: 5000000 ticks are written as ".5".
    if (int64_t rest = ticks_ % TimeSpan::PerSecond) {
        std::string digits = std::to_string(rest + TimeSpan::PerSecond).substr(1);
        while (digits.back() == '0') digits.pop_back();
        text += "." + digits;
    }
    if (kind_ == Kind::Utc) text += "Z";
    if (kind_ == Kind::Local) {
        // The offset is the distance between the local ticks and the same instant in UTC. The sign
        // is written apart from the absolute value, so -210 minutes become "-03:30".
        int64_t minutes = (ticks_ - ToUtc().ticks_) / TimeSpan::PerSecond / 60;
        char offset[16];
        snprintf(offset, sizeof offset, "%c%02d:%02d", minutes < 0 ? '-' : '+', int(std::abs(minutes) / 60 % 100),
                 int(std::abs(minutes) % 60));
        text += offset;
    }
    return text;
}
std::string DateTime::ToHttp() const {
    // GMT has to be quoted, as its M would otherwise be written as the month.
    return ToUtc().Format("ddd, dd MMM yyyy HH:mm:ss 'GMT'");
}

namespace {
// Walks a text from left to right; once something does not fit, nothing does.
struct Reader {
    std::string_view text;
    bool fits = true;

    bool Take(char c) {
        if (text.empty() || text.front() != c) return false;
        text.remove_prefix(1);
        return true;
    }
    // Take stands first so that the character is consumed even after an earlier failure; fits
    // can't become true again.
    void Need(char c) { fits = Take(c) && fits; }
    // Reads greedily up to the greatest count: Number(1, 2) on "123" gives 12 and leaves "3".
    // Fewer digits than the least count make the text unfit.
    int Number(size_t least, size_t most) {
        size_t count = 0;
        int value = 0;
        while (count < most && count < text.size() && text[count] >= '0' && text[count] <= '9') {
            value = value * 10 + (text[count++] - '0');
        }
        text.remove_prefix(count);
        fits = fits && count >= least;
        return value;
    }
    // Compares three letters and returns the position counted from 1, which for months is the
    // month number; 0 means no match.
    int Name(const char* const* names, int count) {
        for (int i = 0; i < count; ++i) {
            if (EqualsIgnoreCase(text.substr(0, 3), names[i])) {
                text.remove_prefix(3);
                return i + 1;
            }
        }
        fits = false;
        return 0;
    }
    // The first digit is worth a tenth of a second, so "25" gives 2500000 ticks. After seven
    // digits the unit is 0, and further digits are consumed without effect.
    int64_t Fraction() {
        int64_t ticks = 0, unit = TimeSpan::PerSecond / 10;
        bool any = false;
        while (!text.empty() && text.front() >= '0' && text.front() <= '9') {
            ticks += (text.front() - '0') * unit;
            unit /= 10;
            text.remove_prefix(1);
            any = true;
        }
        fits = fits && any;
        return ticks;
    }
};

std::optional<DateTime> Made(const Reader& in, int y, int mo, int d, int h, int mi, int s, int64_t ticks,
                             DateTime::Kind kind) {
    // Leftover text counts as a failure. Valid is asked first because the constructor below throws
    // on a date that doesn't exist.
    if (!in.fits || !in.text.empty() || !Valid(y, mo, d, h, mi, s)) return std::nullopt;
    return DateTime(DateTime(y, mo, d, h, mi, s).Ticks() + ticks, kind);
}
}  // namespace

std::optional<DateTime> DateTime::TryParse(std::string_view whole) {
    Reader in{Trim(whole)};
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
    int64_t fraction = 0;
    Kind kind = Kind::Unspecified;
    if (in.text.size() > 4 && in.text[3] == ',') {  // Tue, 22 Dec 2026 23:46:08 GMT
        // The day name must be a known one, but it isn't compared with the date.
        in.Name(DayNames, 7);
        in.Need(',');
        in.Need(' ');
        day = in.Number(1, 2);
        in.Need(' ');
        month = in.Name(MonthNames, 12);
        in.Need(' ');
        year = in.Number(4, 4);
        in.Need(' ');
        hour = in.Number(2, 2);
        in.Need(':');
        minute = in.Number(2, 2);
        in.Need(':');
        second = in.Number(2, 2);
        in.fits = in.fits && in.text == " GMT";
        // The rest was compared as a whole and not consumed, so it is emptied here for Made's
        // check on leftovers.
        in.text = {};
        return Made(in, year, month, day, hour, minute, second, 0, Kind::Utc);
    }
    size_t slash = in.text.find('/');
    // A slash within the first three characters means the month leads, as in 12/22/2026; in
    // 2026/12/22 it comes later and the year leads.
    if (slash != std::string_view::npos && slash <= 2) {
        month = in.Number(1, 2);
        in.Need('/');
        day = in.Number(1, 2);
        in.Need('/');
        year = in.Number(4, 4);
    } else {
        year = in.Number(4, 4);
        // The second separator must equal the first: 2026/12-22 is refused.
        char between = in.Take('/') ? '/' : '-';
        if (between == '-') in.Need('-');
        month = in.Number(1, 2);
        in.Need(between);
        day = in.Number(1, 2);
    }
    if (in.fits && (in.Take('T') || in.Take(' '))) {
        hour = in.Number(1, 2);
        in.Need(':');
        minute = in.Number(2, 2);
        if (in.Take(':')) {
            second = in.Number(2, 2);
            if (in.Take('.')) fraction = in.Fraction();
        }
        if (in.Take(' ')) {
            bool afternoon = in.Take('P');
            if (!afternoon) in.Need('A');
            in.Need('M');
            // The range is checked before the conversion, which would quietly turn 15 into 3. Then
            // 12 AM becomes 0, 12 PM stays 12 and 3 PM becomes 15.
            in.fits = in.fits && hour >= 1 && hour <= 12;
            hour = hour % 12 + (afternoon ? 12 : 0);
        }
        if (in.Take('Z')) {
            kind = Kind::Utc;
        } else if (!in.text.empty() && (in.text.front() == '+' || in.text.front() == '-')) {
            int sign = in.Take('-') ? -1 : (in.Take('+'), 1);
            int offset = in.Number(2, 2) * 60;
            in.Take(':');
            offset += in.Number(2, 2);
            // Reads the clock time as if it were UTC, then takes the offset away: 10:00+02:00 is
            // 08:00 UTC. A failed reading becomes -1 and so falls out through the same range
            // check. The result is the same instant in local time; the written offset isn't kept.
            auto there = Made(in, year, month, day, hour, minute, second, fraction, Kind::Utc);
            int64_t ticks = there ? there->ticks_ - sign * offset * 60 * TimeSpan::PerSecond : -1;
            if (ticks < 0 || ticks > MaxTicks) return std::nullopt;
            return DateTime(ticks, Kind::Utc).ToLocal();
        }
    }
    return Made(in, year, month, day, hour, minute, second, fraction, kind);
}

// Fields the pattern lacks keep their defaults, so "HH:mm" gives a time on 0001-01-01. The text
// isn't trimmed, and quotes, h, t and f are plain characters here, unlike in Format.
std::optional<DateTime> DateTime::TryParseExact(std::string_view whole, std::string_view pattern) {
    Reader in{whole};
    int year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0;
    for (size_t i = 0; i < pattern.size();) {
        char c = pattern[i];
        size_t run = 1;
        while (i + run < pattern.size() && pattern[i + run] == c) ++run;
        // A single letter accepts one or two digits, a double one needs exactly two; the year
        // takes exactly as many digits as it has letters.
        size_t most = std::max<size_t>(run, 2);
        switch (c) {
            case 'y':
                year = in.Number(run, run);
                break;
            case 'M':
                month = in.Number(run, most);
                break;
            case 'd':
                day = in.Number(run, most);
                break;
            case 'H':
                hour = in.Number(run, most);
                break;
            case 'm':
                minute = in.Number(run, most);
                break;
            case 's':
                second = in.Number(run, most);
                break;
            default:
                for (size_t k = 0; k < run; ++k) in.Need(c);
        }
        i += run;
    }
    return Made(in, year, month, day, hour, minute, second, 0, Kind::Unspecified);
}

}  // namespace engine
