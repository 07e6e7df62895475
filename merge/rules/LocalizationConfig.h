/*
 * Holds one row per text key with a column for each language, and looks up a text by key and
 * language name. GetTranslate first turns the language into a pointer to the matching column, then
 * searches the rows for the key and reads that column from the row it finds.
 */
#pragma once

#include "engine/app/Log.h"
#include "engine/content/Config.h"

#include <algorithm>
#include <optional>

namespace MergeGame {

/// Table of texts in all languages, for translators. The game itself doesn't use it.
class LocalizationConfig final : public Engine::Config {
public:
    struct LocalizationElement {
        std::string Key, LocalizedTextEng, LocalizedTextRus, LocalizedTextJap, LocalizedTextKorean,
            LocalizedTextChineseSimplified, LocalizedTextFrench, LocalizedTextGerman, LocalizedTextPT,
            LocalizedTextItalian, LocalizedTextSpanish, LocalizedTextChineseTraditional;

        void Describe(Base::Fields& f) {
            FIELDS(f, Key, LocalizedTextEng, LocalizedTextRus, LocalizedTextJap, LocalizedTextKorean,
                   LocalizedTextChineseSimplified, LocalizedTextFrench, LocalizedTextGerman, LocalizedTextPT,
                   LocalizedTextItalian, LocalizedTextSpanish, LocalizedTextChineseTraditional);
        }
    };

    // The reference is to the member itself, so its elements must not be kept across UpdateList,
    // which replaces them all.
    const std::vector<LocalizationElement>& LocalizationElements() const { return localizationElements; }
    void UpdateList(std::vector<LocalizationElement> newList) { localizationElements = std::move(newList); }

    /// Returns nothing for an unknown key, and the English text for an unknown language.
    std::optional<std::string> GetTranslate(const std::string& key, std::string_view language) const {
        using Element = LocalizationElement;
        // English must stay first, because the fallback below takes the first entry. The names are
        // compared exactly, including case and spelling.
        static constexpr std::pair<std::string_view, std::string Element::*> Columns[] = {
            {"English", &Element::LocalizedTextEng},
            {"Russian", &Element::LocalizedTextRus},
            {"Japanese", &Element::LocalizedTextJap},
            {"Korean", &Element::LocalizedTextKorean},
            {"Chinese Simplified", &Element::LocalizedTextChineseSimplified},
            {"French", &Element::LocalizedTextFrench},
            {"German", &Element::LocalizedTextGerman},
            {"Portugese (PT)", &Element::LocalizedTextPT},
            {"Italian", &Element::LocalizedTextItalian},
            {"Spanish", &Element::LocalizedTextSpanish},
            {"Chinese Traditional", &Element::LocalizedTextChineseTraditional}};
        const auto* column = std::ranges::find(Columns, language, [](auto& candidate) { return candidate.first; });
        if (column == std::end(Columns)) {
            Engine::Log::Error("no language set");
            column = Columns;
        }
        // A linear search, in which the first row wins if a key occurs twice.
        const auto found = std::ranges::find(localizationElements, key, &Element::Key);
        // A known key whose text is empty gives an empty string, not nullopt. The arrow binds
        // tighter than `.*`, so column->second is evaluated first and then applied to the row.
        return found == localizationElements.end() ? std::nullopt : std::optional((*found).*column->second);
    }

    void Describe(Base::Fields& f) override { FIELDS(f, localizationElements); }

private:
    std::vector<LocalizationElement> localizationElements;
};

} // namespace MergeGame
