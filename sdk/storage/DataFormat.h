#pragma once

#include "base/Result.h"

#include <string>
#include <string_view>

namespace Engine {
class Json;
}

namespace Modules::Vorrel {

/// How data are written down: as text, or as binary JSON (BSON).
enum class DataFormat { Json, Bson };

std::string Serialize(const Engine::Json& data, DataFormat format);
/// An error for everything that is no whole JSON object.
Base::Result<Engine::Json> Deserialize(std::string_view bytes, DataFormat format);

} // namespace Modules::Vorrel
