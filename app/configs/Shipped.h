#pragma once

#include "base/Text.h"
#include "base/TypeName.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"

namespace Dodi {

/// Null when it was not shipped, and the log says so: a "record", or a "collection".
template <class T>
std::shared_ptr<const T> LoadRecord(std::string_view address, std::string_view kind = "record") {
    auto& content = Engine::App().content;
    const auto config = content.Has<T>(address) ? content.Load<T>(address) : nullptr;
    if (!config)
        Engine::Log::Error(
            Base::Format("Failed to load {0} (type: {1}) from '{2}'", kind, Base::TypeName<T>(), address));
    return config;
}

/// What was not shipped has the values of its class.
template <class T>
std::shared_ptr<const T> Shipped(std::string_view address, std::string_view kind = "record") {
    const auto config = LoadRecord<T>(address, kind);
    return config ? config : std::make_shared<T>();
}

} // namespace Dodi
