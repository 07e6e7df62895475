#pragma once

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/time/Routine.h"
#include "ui/frames/UiManager.h"

#include <string>

namespace Dodi {

class TimeCheckManager;

/// Services for parts of the UI that know nothing of the game. They are set by the owner of the application.
class UiServicesProvider {
public:
    static UiServicesProvider& Instance() { return Engine::App().The<UiServicesProvider>(); }

    TimeCheckManager* TimeCheckerManager = nullptr; // the confirmed time
    Engine::Routines* CoroutineRunnerUI = nullptr;
    IUISoundManager* SoundManagerUI = nullptr;

    /// Sets a service by the name of its field.
    template <class T>
    void SetProperty(std::string_view fieldName, T* value) {
        const bool isBound = Bind("TimeCheckerManager", TimeCheckerManager, fieldName, value) ||
                             Bind("CoroutineRunnerUI", CoroutineRunnerUI, fieldName, value) ||
                             Bind("SoundManagerUI", SoundManagerUI, fieldName, value);
        if (!isBound)
            Engine::Log::Error("Cannot bind UIF service " + std::string(Base::TypeName<T>()) + " to filed " +
                               std::string(fieldName));
    }

private:
    template <class Service, class T>
    static bool Bind(std::string_view name, Service*& property, std::string_view fieldName, T* value) {
        if constexpr (std::is_convertible_v<T*, Service*>)
            if (name == fieldName) {
                property = value;
                return true;
            }
        return false;
    }
};

} // namespace Dodi
