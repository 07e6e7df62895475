#pragma once

#include "base/Text.h"
#include "base/TypeName.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"

namespace Dodi {

/// Loads a config that is shipped with the game. Returns null and logs an error if it is missing; `kind` is only for
/// the log ("record" or "collection").
template <class T>
std::shared_ptr<const T> LoadRecord(std::string_view address, std::string_view kind = "record") {
    auto& content = Engine::App().content;
    const auto config = content.Has<T>(address) ? content.Load<T>(address) : nullptr;
    if (!config)
        Engine::Log::Error(
            Base::Format("Failed to load {0} (type: {1}) from '{2}'", kind, Base::TypeName<T>(), address));
    return config;
}

/// Like LoadRecord(), but returns a config with default values if it is missing.
template <class T>
std::shared_ptr<const T> LoadOrDefault(std::string_view address, std::string_view kind = "record") {
    const auto config = LoadRecord<T>(address, kind);
    return config ? config : std::make_shared<T>();
}

} // namespace Dodi
