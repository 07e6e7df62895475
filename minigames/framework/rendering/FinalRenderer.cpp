#include "minigames/framework/rendering/FinalRenderer.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Painter.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/Scenes.h"

#include <algorithm>

namespace QuonMinigames {

using Base::Vector3;
using Engine::Texture;

namespace {

constexpr int Stand = 30; // the layer that only this camera sees

std::shared_ptr<Texture> Take(Engine::Camera& camera, int size) {
    auto& drawing = Engine::App().drawing;
    camera.target = std::make_shared<Texture>(size, size, Texture::Format::Target);
    Engine::Painter painter(camera.GetView());
    drawing.Paint(painter, &camera);
    drawing.Device()->Draw(painter, camera.target.get(), Engine::Clear::Color, Base::Color::Clear,
                           drawing.forAllShaders);
    return drawing.Device()->Read(*camera.target);
}

/// Leaves black with the alpha of the picture, blurred along one axis.
void Blur(Texture& picture, int radius, int step, int across, int length, int lines) {
    auto pixels = picture.ChangePixels();
    std::vector<int> line(std::size_t(length), 0);
    for (int l = 0; l < lines; ++l) {
        for (int i = 0; i < length; ++i) line[std::size_t(i)] = pixels[std::size_t((l * across + i * step) * 4 + 3)];
        for (int i = 0; i < length; ++i) {
            int sum = 0;
            for (int j = std::max(i - radius, 0); j <= std::min(i + radius, length - 1); ++j)
                sum += line[std::size_t(j)];
            auto* pixel = &pixels[std::size_t((l * across + i * step) * 4)];
            std::fill_n(pixel, 3, std::uint8_t(0));
            pixel[3] = static_cast<std::uint8_t>(sum / (2 * radius + 1));
        }
    }
}

/// Colours are multiplied by their alpha in a picture, but not in a curve.
void Correct(Texture& picture, const FinalRenderer::GammaCorrection& correction) {
    const Base::Curve* curves[] = {&correction.red, &correction.green, &correction.blue, &correction.alpha};
    if (std::ranges::none_of(curves, [](const Base::Curve* curve) { return bool(*curve); })) return;
    std::uint8_t tables[4][256];
    for (int channel = 0; channel < 4; ++channel)
        for (int i = 0; i < 256; ++i)
            tables[channel][i] = *curves[channel]
                                     ? std::uint8_t(Base::Clamp01(curves[channel]->At(float(i) / 255)) * 255 + 0.5f)
                                     : std::uint8_t(i);
    auto pixels = picture.ChangePixels();
    for (std::size_t i = 0; i + 3 < pixels.size(); i += 4) {
        const int alpha = pixels[i + 3];
        if (alpha == 0) continue;
        const int corrected = tables[3][alpha];
        for (std::size_t c = 0; c < 3; ++c)
            pixels[i + c] = std::uint8_t(tables[c][std::min(pixels[i + c] * 255 / alpha, 255)] * corrected / 255);
        pixels[i + 3] = std::uint8_t(corrected);
    }
}

/// Smooths the steps of the outline; all else stays as sharp as it is.
void CorrectContour(Texture& picture) {
    auto pixels = picture.ChangePixels();
    const std::vector<std::uint8_t> before(pixels.begin(), pixels.end());
    const int row = picture.width * 4;
    constexpr int weights[3][3] = {{1, 2, 1}, {2, 4, 2}, {1, 2, 1}};
    for (int y = 1; y + 1 < picture.height; ++y)
        for (int x = 1; x + 1 < picture.width; ++x) {
            const std::uint8_t* here = &before[std::size_t(y * row + x * 4)];
            const auto [least, most] = std::minmax({here[3], here[3 - 4], here[3 + 4], here[3 - row], here[3 + row]});
            if (least == most) continue;
            for (int channel = 0; channel < 4; ++channel) {
                int sum = 0;
                for (int j = 0; j < 3; ++j)
                    for (int i = 0; i < 3; ++i) sum += weights[j][i] * here[(j - 1) * row + (i - 1) * 4 + channel];
                pixels[std::size_t(y * row + x * 4 + channel)] = static_cast<std::uint8_t>(sum / 16);
            }
        }
}

} // namespace

void FinalRenderer::Describe(Base::Fields& f) {
    FIELDS(f, resultImageSize, shadowSteps, blur, shadowStrength, views, onWall, contourCorrection,
           gammaCorrectionSettings, shadowGammaCorrectionSettings);
}

std::vector<std::vector<FinalRenderedResult>> FinalRenderer::RenderResult(Engine::SceneObject& object) const {
    if (!Engine::App().drawing.Device()) return {};
    object.SetLayerOfTree(Stand);
    const Base::Quaternion front = object.Rotation();
    std::vector<std::vector<FinalRenderedResult>> all;
    for (const View& view : views) {
        object.SetRotation(Base::Quaternion::About(Vector3::Up, view.yaw) * front);
        all.push_back({Photograph(object, view)});
    }
    object.SetRotation(front);
    return all;
}

FinalRenderedResult FinalRenderer::Photograph(Engine::SceneObject& object, const View& view) const {
    object.SetPosition({});
    const auto [min, max] = Engine::BoundsOfTree(object);
    const float top = max.y, width = std::max({max.x, -min.x, max.z, -min.z});

    auto& camera = Engine::App().scenes.Add("Camera of the result").Add<Engine::Camera>();
    camera.layers = 1u << Stand;
    camera.orthographic = false;
    camera.fieldOfView = 24;
    camera.near = 0.5f;
    camera.far = 50;
    const float distance = std::max(top, 2 * width) * 1.25f / (2 * std::tan(12 * Base::DegreesToRadians)) + width;
    camera.Object().SetEuler({view.pitch, 0, 0});
    camera.Object().SetPosition(Vector3(0, top / 2, 0) - camera.Object().Rotation() * Vector3::Forward * distance);

    FinalRenderedResult result;
    const auto subject = Take(camera, resultImageSize);
    Correct(*subject, gammaCorrectionSettings);
    for (int i = 0; i < contourCorrection; ++i) CorrectContour(*subject);
    result.Subject = FinalRenderedResult::RenderedSprite::Cut(*subject);
    // What it hides of the ground from a light straight above, or of the wall, a little to the side.
    const Vector3 scale = object.LocalScale();
    if (!onWall) object.SetLocalScale({scale.x * 1.1f, 0.001f, scale.z * 1.1f});
    object.SetPosition({width * (onWall ? 0.05f : 0.12f), onWall ? -0.04f * top : 0, 0});
    const auto shadow = Take(camera, resultImageSize / shadowSteps);
    object.SetLocalScale(scale);
    for (int i = 0; i < 2; ++i) {
        Blur(*shadow, blur, 1, shadow->width, shadow->width, shadow->height);
        Blur(*shadow, blur, shadow->width, 1, shadow->height, shadow->width);
    }
    auto pixels = shadow->ChangePixels();
    for (std::size_t i = 3; i < pixels.size(); i += 4)
        pixels[i] = static_cast<std::uint8_t>(float(pixels[i]) * shadowStrength);
    Correct(*shadow, shadowGammaCorrectionSettings);
    result.Shadow = FinalRenderedResult::RenderedSprite::Cut(*shadow);
    camera.Object().DestroyNow();
    return result;
}

} // namespace QuonMinigames
