#pragma once

#include "engine/drawing/Camera.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Ui.h"
#include "engine/window/Screen.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

namespace Engine {

/// A screen of 400 x 800 pixels with a canvas of 200 x 400 units, seen by a camera that does not stand at the origin.
struct UiTest : testing::Test {
    UiTest() {
        app.screen.SetSize({400, 800});
        app.screen.SetDotsPerInch(100); // drags begin after 5 pixels
        camera.Object().SetPosition({30, -7, -50});
        canvas.SetCamera(&camera);
        app.RunFrame(0.1);
    }

    TestApplication app{"content"};
    EventDispatcher& events = app.scenes.Add("EventSystem").Add<EventDispatcher>();
    Camera& camera = app.scenes.Add("Camera").Add<Camera>();
    Canvas& canvas = AddCanvas("Canvas", nullptr, {200, 400});
    SceneObject& root = canvas.Object();

    /// Returns where on the screen the middle of an object is, in pixels.
    Base::Vector2 PointOf(const Component& component) const {
        const SceneObject& object = component.Object();
        return camera.WorldToScreen(object.LocalToWorld(object.Rectangle()->OwnRect().Center())).XY();
    }

    void Press(Base::Vector2 point) {
        app.input.MoveMouse(point);
        app.input.PressMouse();
        app.RunFrame(0.1);
    }
    void Move(Base::Vector2 point) {
        app.input.MoveMouse(point);
        app.RunFrame(0.1);
    }
    void Release() {
        app.input.ReleaseMouse();
        app.RunFrame(0.1);
    }
    void Click(Base::Vector2 point) {
        Press(point);
        Release();
    }
    void Click(const Component& component) { Click(PointOf(component)); }
};

} // namespace Engine
