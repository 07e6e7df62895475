#pragma once

#include "base/EnumNames.h"
#include "base/Text.h"
#include "base/TypeName.h"
#include "engine/app/Log.h"

#include <map>
#include <set>
#include <utility>
#include <vector>

namespace Dodi {

/// Texts for the values of an enum, for example those that an outside service expects. They are listed beside the enum:
///
///     inline std::vector<std::pair<Mood, std::string>> DescriptionsOf(Mood) { return {{Mood::Calm, "at rest"}}; }
class EnumHelper {
public:
    /// Returns an empty text, and logs an error, if the value has none.
    template <class Enum>
    static std::string ToDescription(Enum value) {
        static const std::map<Enum, std::string> descriptions = Read<Enum>();
        if (const auto found = descriptions.find(value); found != descriptions.end()) return found->second;
        Engine::Log::Error(Base::Format("not found description for enumValue {0} of type {1}", Base::NameOf(value),
                                        std::string(Base::TypeName<Enum>())));
        return "";
    }

private:
    template <class Enum>
    static std::map<Enum, std::string> Read() {
        std::map<Enum, std::string> descriptions;
        std::set<std::string> seen;
        for (auto& [value, text] : DescriptionsOf(Enum()))
            if (seen.insert(text).second)
                descriptions.emplace(value, text);
            else
                Engine::Log::Error("Critical Error while parsing enum " + std::string(Base::TypeName<Enum>()) +
                                   " : found double description");
        return descriptions;
    }
};

} // namespace Dodi
