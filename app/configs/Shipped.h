#pragma once

#include "engine/app/Application.h"
#include "engine/content/Content.h"

namespace Dodi {

/// What was not shipped has the values of its class.
template <class T>
std::shared_ptr<const T> Shipped(std::string_view address) {
    const auto config = Engine::App().content.Load<T>(address);
    return config ? config : std::make_shared<T>();
}

} // namespace Dodi
