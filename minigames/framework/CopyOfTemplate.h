#pragma once

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"

namespace QuonMinigames {

/// A copy of the template's component, or of the whole one. The log says why there is none, unless nothing was asked
/// for.
template <class T>
T* CopyOfTemplate(const std::string& address, Engine::SceneObject& parent) {
    if (address.empty()) return nullptr;
    auto& content = Engine::App().content;
    if (const auto original = content.Load<T>(address)) return &Engine::Copy(*original, &parent);
    if (const auto object = content.Load<Engine::SceneObject>(address))
        Engine::Log::Error(Base::Format("Object {0} not contains component {1}", object->Name(), Base::TypeName<T>()));
    else
        Engine::Log::Error("Storage can not find asset with ID: " + address);
    return nullptr;
}

} // namespace QuonMinigames
