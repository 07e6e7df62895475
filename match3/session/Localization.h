#pragma once

#include "base/Signal.h"
#include "match3/session/TextIds.h"

#include <optional>
#include <string>

namespace Puzzle::Match3 {

/// The texts of the current language, for everything in a level.
class ILocalizationSource {
public:
    virtual ~ILocalizationSource() = default;

    virtual std::string LocaleName() const = 0;
    virtual std::optional<std::string> TryGetText(const LocalizationId& id) const = 0;

    /// The id itself stands in for a missing text.
    std::string GetText(const LocalizationId& id) const {
        if (auto text = TryGetText(id)) return *text;
        LocalizationFail.Raise(id);
        return id.Id;
    }

    /// A text was asked for that is missing.
    mutable Base::Signal<const LocalizationId&> LocalizationFail;
};

} // namespace Puzzle::Match3
