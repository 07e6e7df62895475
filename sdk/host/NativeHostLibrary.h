#pragma once

#include <string>

/// What the phone's host library tells, as it is on a desktop.
namespace Modules::Vorrel::NativeHostLibrary {

/// The application's private folders, as full paths.
std::string InternalStoragePath();
std::string CacheStoragePath();

} // namespace Modules::Vorrel::NativeHostLibrary
