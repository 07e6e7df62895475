#pragma once

#include "base/TypeName.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"

namespace Engine {

/// Returns a copy of the template at this address. If there is none, this is reported, and the copy is made from a
/// stand-in that has everything T refers to, so that the caller can go on.
template <class T>
T& CopyOf(const std::string& address, SceneObject* parent = nullptr) {
    Content& content = App().content;
    if (const auto original = content.Load<T>(address)) return Copy(*original, parent);
    content.Report({"There is no template of a " + std::string(Base::TypeName<T>()), address});
    StandIns standIns = content.standIns;
    standIns.Add<T>(address);
    return Copy(*standIns.Make(address)->template Get<T>(), parent);
}

} // namespace Engine
