#pragma once

#include "base/EnumNames.h"

namespace Engine {

class Material;

/// How a picture mixes with what is behind it. Artists know these names.
enum class PsBlendMode { Normal, LinearDodge_Add, Multiply, Subtract, Lighten, Darken, Screen, SoftAdditive };
ENUM_NAMES(PsBlendMode, Normal, LinearDodge_Add, Multiply, Subtract, Lighten, Darken, Screen, SoftAdditive);

void SetBlendingMode(Material& material, PsBlendMode mode);
/// Returns Normal if the material blends in a way that has no name here.
PsBlendMode GetBlendingMode(const Material& material);

} // namespace Engine
