/*
 * Collects facts about a Linux computer once, in the constructor, and opens addresses through a
 * function that the platform may supply. What the system doesn't tell falls back to a default or a
 * less exact source.
 */
#include "engine/app/Device.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/files/Files.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <sys/utsname.h>
#include <unistd.h>

namespace Engine {

namespace {

/// Returns "ru-RU" for "ru_RU.UTF-8", and nothing for "C".
std::string LocaleOf(std::string_view name) {
    std::string locale(name.substr(0, name.find_first_of(".@")));
    std::ranges::replace(locale, '_', '-');
    return locale == "C" || locale == "POSIX" ? "" : locale;
}

/// Returns "Russian" for "ru-RU".
std::string LanguageOf(std::string_view locale) {
    constexpr std::pair<std::string_view, const char*> names[] = {
        {"ar", "Arabic"},   {"de", "German"},    {"es", "Spanish"}, {"fr", "French"},     {"it", "Italian"},
        {"ja", "Japanese"}, {"ko", "Korean"},    {"pl", "Polish"},  {"pt", "Portuguese"}, {"ru", "Russian"},
        {"tr", "Turkish"},  {"uk", "Ukrainian"}, {"zh", "Chinese"}, {"nl", "Dutch"},      {"sv", "Swedish"}};
    // Only the beginning is compared, so "pt-BR" gives Portuguese. An empty or unlisted locale
    // gives English.
    for (auto& [code, name] : names)
        if (locale.starts_with(code)) return name;
    return "English";
}

} // namespace

Device::Device() {
    // The first variable that isn't empty decides, even if it is "C": then the locale is empty and
    // the language English, whatever LANG says.
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* name = std::getenv(variable); name && *name) {
            locale = LocaleOf(name);
            language = LanguageOf(locale);
            break;
        }
    utsname names{};
    uname(&names);
    std::getline(std::ifstream("/sys/devices/virtual/dmi/id/product_name"), model);
    // If the file cannot be read, the model is still empty, and the kind of processor, such as
    // "x86_64", takes its place.
    if (model.empty()) model = names.machine;
    system = std::string(names.sysname) + " " + names.release;
    id = Base::Trim(Files::Read("/etc/machine-id").value_or(""));
    // The cast comes before the multiplication, so the product has 64 bits even where long has 32.
    memory = static_cast<std::int64_t>(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE);
}

bool Device::OpenAddress(const std::string& address) {
    const bool isPage = address.starts_with("https://") || address.starts_with("http://");
    // Checked from left to right, so an empty openPage is never called.
    if ((!isPage && !address.starts_with("mailto:")) || !openPage || !openPage(address)) {
        // Without the query, which may contain secrets.
        Log::Warning("This page cannot be opened: " + address.substr(0, address.find('?')));
        return false;
    }
    openedAddress = address;
    return true;
}

} // namespace Engine
