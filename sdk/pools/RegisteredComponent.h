#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/ComponentClass.h"

namespace Modules::General {

/// A component that can be found without a search through the scenes, from its creation to its end.
class RegisteredComponent : public Engine::Component {
protected:
    void Created() override;
    void Destroyed() override;
};

class RegisteredComponentController {
public:
    /// All that are a T, by class or interface, in the order in which they were created.
    template <class T>
    static std::vector<T*> GetAllOfType() {
        std::vector<T*> found;
        for (RegisteredComponent* component : All())
            if (!component->IsDestroyed())
                if (T* fitting = component->Class().Cast<T>(component)) found.push_back(fitting);
        return found;
    }
    template <class T>
    static std::size_t InstanceCountOfType() {
        return GetAllOfType<T>().size();
    }

private:
    friend class RegisteredComponent;
    static std::vector<RegisteredComponent*>& All();
};

} // namespace Modules::General
