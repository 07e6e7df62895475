#pragma once

#include "base/EnumNames.h"

namespace Engine {

class Material;

/// How a picture mixes with what lies below it. The names are those that artists know.
enum class PsBlendMode { Normal, LinearDodge_Add, Multiply, Subtract, Lighten, Darken, Screen, SoftAdditive };
ENUM_NAMES(PsBlendMode, Normal, LinearDodge_Add, Multiply, Subtract, Lighten, Darken, Screen, SoftAdditive);

void SetBlendingMode(Material& material, PsBlendMode mode);
/// Normal for a way to blend that has no name.
PsBlendMode GetBlendingMode(const Material& material);

} // namespace Engine
