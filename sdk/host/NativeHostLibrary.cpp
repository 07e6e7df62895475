#include "sdk/host/NativeHostLibrary.h"

#include "engine/app/Application.h"

#include <filesystem>

namespace Modules::Vorrel {

std::string NativeHostLibrary::InternalStoragePath() {
    return std::filesystem::absolute(Engine::App().settings.dataFolder);
}

std::string NativeHostLibrary::CacheStoragePath() { return InternalStoragePath() + "/Cache"; }

} // namespace Modules::Vorrel
