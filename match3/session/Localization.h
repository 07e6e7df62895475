#pragma once

#include "base/Signal.h"
#include "match3/session/TextIds.h"

#include <optional>
#include <string>

namespace Puzzle::Match3 {

/// Translates texts of levels into the current language.
class ILocalizationSource {
public:
    virtual ~ILocalizationSource() = default;

    virtual std::string LocaleName() const = 0;
    virtual std::optional<std::string> TryGetText(const LocalizationId& id) const = 0;

    /// Returns the id itself if the text is missing.
    std::string GetText(const LocalizationId& id) const {
        if (auto text = TryGetText(id)) return *text;
        LocalizationFail.Raise(id);
        return id.Id;
    }

    /// Raised by GetText() when a text is missing.
    mutable Base::Signal<const LocalizationId&> LocalizationFail;
};

} // namespace Puzzle::Match3
