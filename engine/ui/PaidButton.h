#pragma once

#include "engine/scene/Component.h"

namespace Engine {

/// Marks a button that takes something from the player, such as coins, money or the time for a video. EventDispatcher
/// ignores a press on it that was meant for what had been there before, and a press that was meant for it but comes
/// when it is gone. It also ignores swipes over the button, which may be meant for a level that it covers.
class PaidButton final : public Component {};

} // namespace Engine
