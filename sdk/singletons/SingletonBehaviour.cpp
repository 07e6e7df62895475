/*
 * Keeps one instance per component class, taken from the first component that awakens or created
 * on demand. SingletonBehaviour reports creation and destruction to Awake() and Destroyed(), and
 * its lookups end in GetSingleton(). They share the instance, a count of awakened components and a
 * flag that is set when the count returns to zero.
 */
#include "sdk/singletons/SingletonBehaviour.h"

#include "engine/scene/Scenes.h"
#include "sdk/log/CustomDebug.h"

namespace Modules::General::Detail {
namespace {

Engine::SceneObject& AutocreateRoot() {
    constexpr auto name = "AutoSingletons";
    auto& scenes = Engine::App().scenes;
    if (Engine::SceneObject* root = scenes.FindObject(name)) return *root;
    Engine::SceneObject& root = scenes.Add(name);
    scenes.MakeSurvive(root);
    return root;
}

} // namespace

Engine::Component* EngineSingleton::GetSingleton(const Engine::ComponentClass& type, std::string_view name,
                                                 bool autoCreate) {
    if (instance) return instance.Get();
    instance = nullptr;
    // The flag stops only creation here: a component that awakens later in a scene still becomes
    // the instance.
    if (!autoCreate || destroySingletonCalled || Engine::App().scenes.IsEnding()) return nullptr;
    CustomDebug::LogWarning("Create singleton : " + std::string(name));
    // Add() calls Awake(), which sets `instance` already: the component may look itself up while it is created.
    Engine::Component& component = AutocreateRoot().AddChild(std::string(name)).Add(type);
    instance = &component;
    return &component;
}

void EngineSingleton::Awake(Engine::Component& newcomer, std::string_view name) {
    if (++globalInstanceCount > 1)
        CustomDebug::LogWarning("More than one awake of SingletonBehaviour " + std::string(name));
    else
        instance = &newcomer;
}

void EngineSingleton::Destroyed(std::string_view name) {
    if (globalInstanceCount < 1)
        return CustomDebug::LogWarning("More than one destroy of SingletonBehaviour " + std::string(name));
    // After two awakenings, the first removal leaves 1 and ends here; the second reaches 0 and
    // bars automatic creation.
    if (--globalInstanceCount > 0) return;
    destroySingletonCalled = true;
    instance = nullptr;
}

} // namespace Modules::General::Detail
