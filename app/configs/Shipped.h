#pragma once

#include "base/Text.h"
#include "base/TypeName.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"

namespace Dodi {

/// Null when it was not shipped, and the log says so.
template <class T>
std::shared_ptr<const T> LoadRecord(std::string_view address) {
    auto config = Engine::App().content.Load<T>(address);
    if (!config)
        Engine::Log::Error(
            Base::Format("Failed to load record (type: {0}) from '{1}'", std::string(Base::TypeName<T>()), address));
    return config;
}

/// What was not shipped has the values of its class.
template <class T>
std::shared_ptr<const T> Shipped(std::string_view address) {
    const auto config = LoadRecord<T>(address);
    return config ? config : std::make_shared<T>();
}

} // namespace Dodi
