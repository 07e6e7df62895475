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

/// What the values of an enum are called in words that are no names in code, as outside services want them. The enum
/// lists them below itself:
///
///     inline std::vector<std::pair<Mood, std::string>> DescriptionsOf(Mood) { return {{Mood::Calm, "at rest"}}; }
class EnumHelper {
public:
    /// Empty, and a line in the log, when it has none.
    template <class Enum>
    static std::string ToDescription(Enum value) {
        static const std::map<Enum, std::string> all = Read<Enum>();
        if (const auto found = all.find(value); found != all.end()) return found->second;
        Engine::Log::Error(Base::Format("not found description for enumValue {0} of type {1}", Base::NameOf(value),
                                        std::string(Base::TypeName<Enum>())));
        return "";
    }

private:
    template <class Enum>
    static std::map<Enum, std::string> Read() {
        std::map<Enum, std::string> all;
        std::set<std::string> known;
        for (auto& [value, text] : DescriptionsOf(Enum()))
            if (known.insert(text).second)
                all.emplace(value, text);
            else
                Engine::Log::Error("Critical Error while parsing enum " + std::string(Base::TypeName<Enum>()) +
                                   " : found double description");
        return all;
    }
};

} // namespace Dodi
