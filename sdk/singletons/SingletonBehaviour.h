#pragma once

#include "base/TypeName.h"
#include "engine/app/Application.h"
#include "engine/scene/Component.h"
#include "engine/scene/ComponentClass.h"

namespace Modules::General {

namespace Detail {

/// State of one singleton class within one application.
class EngineSingleton {
public:
    /// Returns the instance. If there is none, creates it, unless `autoCreate` is false or the last one was destroyed
    /// before.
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

/// Base class of components that exist once in an application: `class Gui : public SingletonBehaviour<Gui>`. An
/// instance in a scene is used from its creation on; if there is none, Instance() creates one that survives changes of
/// the scene. Overrides of Created() and Destroyed() must call those of this class.
template <class T>
class SingletonBehaviour : public Engine::Component {
public:
    /// Empty only while the application ends, or after the only instance was destroyed.
    static Engine::Ref<T> Instance() { return Find(true); }
    static Engine::Ref<T> InstanceIfExist() { return Find(false); }
    static bool HasFoundInstance() { return Engine::Application::Exists() && Singleton().HasFoundInstance(); }

    /// Subclasses can return false for objects that are not the singleton. There may be any number of them.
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
