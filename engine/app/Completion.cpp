#include "engine/app/Completion.h"

#include "engine/app/Application.h"

namespace Engine {

bool IsDroppedAnswerMissed() {
    if (Application::Exists() && App().IsQuitting()) return false;
    Log::Error("An answer that was owed was dropped");
    return true;
}

} // namespace Engine
