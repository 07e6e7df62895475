#include "sdk/device/Culture.h"

#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"

namespace Dodi {

std::string CountryCodeRegister::CountryCode() {
    const std::string& locale = Engine::App().device.locale;
    return locale.empty() ? "Def" : locale;
}

std::string CountryCodeRegister::CountryId() { return Base::Split(CountryCode(), "-").front(); }

namespace {

struct Style {
    std::string_view places;
    Base::NumberStyle style;
};
/// Countries that write otherwise than most who speak their language stand by their whole code.
constexpr Style Styles[] = {
    {" en es-MX es-US ja ko zh th he hi ms ", {".", ","}},
    {" de es it nl id tr da el pt vi hr sl ro ca sr ", {",", "."}},
    {" ru uk fr pl cs sk bg fi sv nb no hu lt lv et kk be pt-PT de-AT ", {",", " "}},
    {" de-CH it-CH ", {".", "’"}},
};

const Base::NumberStyle* Find(const std::string& place) {
    for (auto& [places, style] : Styles)
        if (places.find(' ' + place + ' ') != places.npos) return &style;
    return nullptr;
}

struct Held {
    const Base::NumberStyle* style = Find(CountryCodeRegister::CountryCode());
    Held() {
        if (!style) style = Find(CountryCodeRegister::CountryId());
        if (style) return;
        Engine::Log::Message("CultureHolder: generate default culture: " + CountryCodeRegister::CountryCode());
        style = Find("en");
    }
};

} // namespace

const Base::NumberStyle& NumbersExtensions::Culture() { return *Engine::App().The<Held>().style; }

std::string NumbersExtensions::ToStringSeparateThousands(double number) {
    return Base::ToText(number, "N2", {Culture().point, " "});
}

} // namespace Dodi
