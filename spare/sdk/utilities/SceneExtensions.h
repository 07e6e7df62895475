#pragma once

#include "engine/drawing/Material.h"
#include "engine/drawing/Renderer.h"
#include "engine/scene/Scenes.h"
#include "spare/sdk/utilities/ValueExtensions.h"

#include <optional>

namespace Engine {
class Painter;
class Texture;
} // namespace Engine

// Functions for scene objects that SceneObject doesn't have itself.
namespace Modules::General::HelperClasses {

class SceneObjectExtension {
public:
    /// Returns the component of the nearest active object above `go` that has one.
    template <class T>
    static T* GetComponentOnlyInParent(const Engine::SceneObject& go) {
        for (const auto* object = go.Parent(); object; object = object->Parent())
            if (T* const found = object->IsLive() ? object->Get<T>() : nullptr) return found;
        return nullptr;
    }
    /// Sets the layer of everything that is drawn on the object and below it. Without `newOrder` the orders stay as
    /// they are.
    static void SetSortingLayerRecursively(Engine::SceneObject& go, Engine::SortingLayer newLayer,
                                           std::optional<int> newOrder = {});
    /// Draws the meshes of a tree at another place, also of inactive objects. Each mesh is rotated and scaled by
    /// itself: the distances between the objects stay the same. The tree must exist until the frame is drawn.
    static void Render(const Engine::SceneObject& go, Engine::Painter& painter, Base::Vector3 position,
                       Base::Quaternion rotation, Base::Vector3 scale = Base::Vector3::One);
};

class EngineClassesExtension {
public:
    /// Returns the first such component in a scene. Active objects are searched first.
    template <class T>
    static T* GetRootComponent(const Engine::Scene& scene) {
        for (const auto inactive : {Engine::Inactive::LeaveOut, Engine::Inactive::Too})
            for (auto& root : scene.Roots())
                if (T* const found = root->template GetBelow<T>(inactive)) return found;
        return nullptr;
    }
    /// Does nothing if the object has no RectTransform.
    static void FillParent(Engine::SceneObject& object);
    static void LocalReset(Engine::SceneObject& object, float z = 0);
    static void GlobalReset(Engine::SceneObject& object, float z = 0);
    /// Sets the scale in the world, whatever the scale of the parents is.
    static void SetGlobalScale(Engine::SceneObject& object, Base::Vector3 scale);
};

class TransformExtension {
public:
    using Object = Engine::SceneObject;
    using Vector = VectorExtension;

    static void SetLocalPositionX(Object& t, float x) { t.SetLocalPosition(Vector::SetX(t.LocalPosition(), x)); }
    static void SetLocalPositionY(Object& t, float y) { t.SetLocalPosition(Vector::SetY(t.LocalPosition(), y)); }
    static void SetLocalPositionZ(Object& t, float z) { t.SetLocalPosition(Vector::SetZ(t.LocalPosition(), z)); }
    static void SetGlobalPositionX(Object& t, float x) { t.SetPosition(Vector::SetX(t.Position(), x)); }
    static void SetGlobalPositionY(Object& t, float y) { t.SetPosition(Vector::SetY(t.Position(), y)); }
    static void SetGlobalPositionZ(Object& t, float z) { t.SetPosition(Vector::SetZ(t.Position(), z)); }
    /// Returns a path such as "/Canvas/Panel"; empty for null.
    static std::string FullTransformName(const Object* t) {
        return t ? FullTransformName(t->Parent()) + "/" + t->Name() : "";
    }
};

/// Access to the lightmap of a material: the texture "_Lightmap" or, in shaders without that, "_AO".
class MaterialExtension {
public:
    static bool IsAOMaterial(const Engine::Material& mat);
    static std::shared_ptr<Engine::Texture> GetLightmapTexture(const Engine::Material& mat);
    static void SetLightmapTexture(Engine::Material& mat, std::shared_ptr<Engine::Texture> texture);
};

} // namespace Modules::General::HelperClasses
