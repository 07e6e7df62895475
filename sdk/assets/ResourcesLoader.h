#pragma once

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"

namespace Dodi::ResourcesLoader {

/// Loads an asset that must exist. Returns null, and logs an error, if it is missing.
template <class T>
std::shared_ptr<T> Load(const std::string& path) {
    auto& content = Engine::App().content;
    auto asset = content.Has<T>(path) ? content.Load<T>(path) : nullptr;
    if (!asset) Engine::Log::Error("Fail to load Resources asset: " + path);
    return asset;
}

} // namespace Dodi::ResourcesLoader
