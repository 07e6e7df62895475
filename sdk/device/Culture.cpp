/*
 * Reads the device's locale and picks from a fixed table how numbers are written there. The whole
 * code is tried first, then the language alone, then English. The chosen entry gives the decimal
 * point and the group size, and WithBlanks() inserts the blanks itself, from right to left.
 */
#include "sdk/device/Culture.h"

#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"

#include <algorithm>

namespace Dodi {

std::string CountryCodeRegister::CountryCode() {
    const std::string& locale = Engine::App().device.locale;
    return locale.empty() ? "Def" : locale;
}

std::string CountryCodeRegister::CountryId() { return Base::Split(CountryCode(), "-").front(); }

namespace {

struct Style {
    std::string_view locales;
    Base::NumberStyle style;
    std::size_t groupSize = 3; // digits in each group; the last group always has 3
};
/// Number styles by language. A country that differs from its language is listed with its whole code.
constexpr Style Styles[] = {
    {" en es-MX es-US es-PE es-GT es-DO es-HN es-NI es-PA es-PR es-SV es-CU ja ko zh th he ms ", {".", ","}},
    {" hi en-IN as bn gu kok ml mr ne or pa ta te ur-IN ", {".", ","}, 2},
    {" de es it nl id tr da el pt vi hr sl ro ca sr mk bs az is gl eu lo lb ", {",", "."}},
    {" ru uk fr pl cs sk bg fi sv nb no hu lt lv et kk be sq ka hy uz af ky tg tk pt-PT de-AT en-ZA ", {",", " "}},
    {" de-CH de-LI it-CH ", {".", "’"}},
};

const Style* Find(const std::string& locale) {
    // The blanks around the code let only whole entries match: "es" is found in the third row, not
    // inside "es-MX" in the first.
    for (auto& style : Styles)
        if (style.locales.find(' ' + locale + ' ') != style.locales.npos) return &style;
    return nullptr;
}

struct CachedStyle {
    const Style* style = Find(CountryCodeRegister::CountryCode());
    CachedStyle() {
        if (!style) style = Find(CountryCodeRegister::CountryId());
        if (style) return;
        Engine::Log::Message("CultureHolder: generate default culture: " + CountryCodeRegister::CountryCode());
        // English must stay in the table, because CurrentStyle() uses the pointer without a check.
        style = Find("en");
    }
};

const Style& CurrentStyle() { return *Engine::App().The<CachedStyle>().style; }

} // namespace

const Base::NumberStyle& NumbersExtensions::Culture() { return CurrentStyle().style; }

std::string NumbersExtensions::WithBlanks(const Base::TextArgument& number, std::string_view format) {
    std::string text = Base::ToText(number, format, Culture());
    const std::size_t firstDigit = text.starts_with('-');
    std::size_t end = std::min(text.find(Culture().point), text.size());
    // With groups of three, "-1234567,50" becomes "-1234 567,50" and then "-1 234 567,50"; with
    // groups of two, "1234567" becomes "12 34 567". No blank is put right after a minus sign, as
    // firstDigit is then 1.
    for (std::size_t digits = 3; end > firstDigit + digits; digits = CurrentStyle().groupSize)
        text.insert(end -= digits, " ");
    return text;
}

} // namespace Dodi
