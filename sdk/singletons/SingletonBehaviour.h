#pragma once

#include "base/TypeName.h"
#include "engine/app/Application.h"
#include "engine/scene/Component.h"
#include "engine/scene/ComponentClass.h"

namespace Modules::General {

namespace Detail {

/// What is known, within one application, of the components of a class that is to exist once.
class EngineSingleton {
public:
    /// Answers none when there is none and none may be made: also after the last one has gone.
    Engine::Component* GetSingleton(const Engine::ComponentClass& type, std::string_view name, bool autoCreate);
    bool HasFoundInstance() const { return bool(instance); }

    void Awake(Engine::Component& newcomer, std::string_view name);
    void Destroyed(std::string_view name);

private:
    Engine::Ref<Engine::Component> instance;
    int globalInstanceCount = 0;
    bool destroySingletonCalled = false;
};

template <class T>
struct SingletonOf : EngineSingleton {};

} // namespace Detail

/// Base of managers that are components and exist once in an application: `class Gui : public SingletonBehaviour<Gui>`.
/// One that stands in a scene is found from its creation on; one that is missing is made when it is asked for, and
/// survives the end of its scene. Who overrides Created() or Destroyed() calls those of this class from there.
template <class T>
class SingletonBehaviour : public Engine::Component {
public:
    /// Empty only when the application is ending, or the only one has been destroyed.
    static Engine::Ref<T> Instance() { return Find(true); }
    static Engine::Ref<T> InstanceIfExist() { return Find(false); }
    static bool HasFoundInstance() { return Engine::Application::Exists() && Singleton().HasFoundInstance(); }

    /// Who answers false is not found this way, and there may be any number of it.
    virtual bool IsSingletonObject() const { return true; }

protected:
    void Created() override {
        if (IsSingletonObject()) Singleton().Awake(*this, Base::TypeName<T>());
    }
    void Destroyed() override {
        if (IsSingletonObject()) Singleton().Destroyed(Base::TypeName<T>());
    }

private:
    static Detail::EngineSingleton& Singleton() { return Engine::App().The<Detail::SingletonOf<T>>(); }
    static T* Find(bool autoCreate) {
        if (!Engine::Application::Exists()) return nullptr;
        return static_cast<T*>(Singleton().GetSingleton(Engine::ClassOf<T>(), Base::TypeName<T>(), autoCreate));
    }
};

} // namespace Modules::General
