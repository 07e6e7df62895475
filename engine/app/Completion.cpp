/*
 * Decides whether dropping an uncalled Completion is an error, using a count of the living
 * AllowDroppedCompletions, so that their scopes may overlap.
 */
#include "engine/app/Completion.h"

#include "engine/app/AllowDroppedCompletions.h"
#include "engine/app/Application.h"

namespace Engine {

static int activeScopes = 0;

AllowDroppedCompletions::AllowDroppedCompletions() { ++activeScopes; }
AllowDroppedCompletions::~AllowDroppedCompletions() { --activeScopes; }

bool ReportDroppedCompletion() {
    // Exists() is asked first, because App() throws without an application.
    if (activeScopes > 0 || (Application::Exists() && App().IsQuitting())) return false;
    Log::Error("A Completion was destroyed before it was called: its receiver gets the default answer");
    return true;
}

} // namespace Engine
