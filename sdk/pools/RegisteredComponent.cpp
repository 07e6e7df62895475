/*
 * Keeps a list of the living registered components: each one appends itself when created and
 * erases itself when destroyed, which preserves the order of creation.
 */
#include "sdk/pools/RegisteredComponent.h"

#include "engine/app/Application.h"

namespace Modules::General {

void RegisteredComponent::Created() { RegisteredComponentController::All().push_back(this); }

void RegisteredComponent::Destroyed() { std::erase(RegisteredComponentController::All(), this); }

std::vector<RegisteredComponent*>& RegisteredComponentController::All() {
    return Engine::App().The<std::vector<RegisteredComponent*>>();
}

} // namespace Modules::General
