#pragma once

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"

namespace QuonMinigames {

/// Copies a template below `parent`. Returns the component T of the copy, or the copy itself if T is SceneObject.
/// Returns null for an empty address; if there is no such template or component, logs an error, too.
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
