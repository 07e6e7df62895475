#include "minigames/framework/rendering/FinalRenderer.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Painter.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/Scenes.h"
#include "minigames/framework/rendering/CutOut.h"
#include "minigames/framework/rendering/MultistateItem.h"

#include <algorithm>
#include <chrono>

namespace QuonMinigames {

using Base::Vector3;
using Engine::Texture;

namespace {

constexpr int Stand = 30; // the layer that only this camera sees

/// What the camera sees, on the device.
std::shared_ptr<Texture> Take(Engine::Camera& camera, Base::Vector2 size) {
    auto& drawing = Engine::App().drawing;
    drawing.Device()->antialiasing = 4; // until the next frame
    camera.target = std::make_shared<Texture>(int(size.x), int(size.y), Texture::Format::Target);
    Engine::Painter painter(camera.GetView());
    drawing.Paint(painter, &camera);
    drawing.Device()->Draw(painter, camera.target.get(), Engine::Clear::Color, Base::Color::Clear,
                           drawing.forAllShaders);
    return camera.target;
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
    const Base::Curve *curves[] = {&correction.red, &correction.green, &correction.blue},
                      &all = correction.CommonChannel;
    if (!all && std::ranges::none_of(curves, [](const Base::Curve* curve) { return bool(*curve); })) return;
    const auto through = [](const Base::Curve& curve, float shade) {
        return curve ? Base::Clamp01(curve.At(shade)) : shade;
    };
    std::uint8_t tables[3][256];
    for (int channel = 0; channel < 3; ++channel)
        for (int i = 0; i < 256; ++i)
            tables[channel][i] = std::uint8_t(through(all, through(*curves[channel], float(i) / 255)) * 255 + 0.5f);
    auto pixels = picture.ChangePixels();
    for (std::size_t i = 0; i + 3 < pixels.size(); i += 4) {
        const int alpha = pixels[i + 3];
        if (alpha == 0) continue;
        for (std::size_t c = 0; c < 3; ++c)
            pixels[i + c] = std::uint8_t(tables[c][std::min(pixels[i + c] * 255 / alpha, 255)] * alpha / 255);
    }
}

/// Lies on the floor for as long as this lives, as a light from above throws it there.
class Thrown {
public:
    explicit Thrown(const Engine::SceneObject& object) {
        constexpr Vector3 light{0.3f, -1, 0.22f};
        for (const auto* body : object.GetAllBelow<Engine::MeshRenderer>()) {
            if (!body->mesh) continue;
            before.emplace_back(body->mesh, body->mesh->Corners());
            for (auto& corner : body->mesh->ChangeCorners()) {
                const Vector3 place = body->Object().LocalToWorld(corner.position);
                corner.position = body->Object().WorldToLocal(place + light * std::max(place.y, 0.0f));
            }
        }
    }
    ~Thrown() {
        for (auto& [mesh, corners] : before) mesh->ChangeCorners() = std::move(corners);
    }
    Thrown(const Thrown&) = delete;
    Thrown& operator=(const Thrown&) = delete;

private:
    std::vector<std::pair<std::shared_ptr<Engine::Mesh>, std::vector<Engine::Mesh::Corner>>> before;
};

/// The further on the floor from where the thing stands, the less is left.
void FadeOut(Texture& shadow, const Engine::Camera& camera, float from, float to) {
    auto pixels = shadow.ChangePixels();
    for (int y = 0; y < shadow.height; ++y)
        for (int x = 0; x < shadow.width; ++x) {
            std::uint8_t& alpha = pixels[std::size_t((y * shadow.width + x) * 4 + 3)];
            if (alpha == 0) continue;
            const Engine::Ray ray = camera.ScreenRay({float(x) + 0.5f, float(y) + 0.5f});
            if (ray.direction.y >= 0) continue;
            const float away = ray.At(-ray.origin.y / ray.direction.y).Length();
            alpha = std::uint8_t(float(alpha) * (1 - Base::Clamp01((away - from) / std::max(to - from, 0.01f))));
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
    FIELDS(f, resultImageSize, resultRenderScale, shadowSteps, blur, shadowStrength, shadowFadeNear, shadowFadeFar,
           views, onWall, contourCorrection, gammaCorrectionSettings, shadowGammaCorrectionSettings,
           customIndividualRenderingMaterialSettings, kind, maskTexture, drawCanvas, shadowReplacements);
}

std::vector<std::vector<FinalRenderedResult>> FinalRenderer::RenderResult(Engine::SceneObject& object) const {
    if (!Engine::App().drawing.Device()) return {};
    const auto surfaces = object.GetAllBelow<IDrawableSurface>();
    if (kind == Kind::PaintingTexture && !surfaces.empty()) return {{Masked(surfaces[0]->DrawedTexture())}};
    const auto begun = std::chrono::steady_clock::now();
    object.SetLayerOfTree(Stand);
    if (!drawCanvas)
        for (auto* surface : surfaces) surface->HideCanvas();
    MultistateItemBase::SwitchToSecondary(object);
    ApplyCustomColors(object);
    const auto items = object.GetAllBelow<FinalRenderedItem>();
    const Base::Quaternion front = object.Rotation();
    std::vector<std::vector<FinalRenderedResult>> all;
    for (const View& view : views) {
        object.SetRotation(Base::Quaternion::About(Vector3::Up, view.yaw) * front);
        auto& variants = all.emplace_back();
        for (const auto* shown : items) {
            for (auto* item : items) item->Object().SetActive(item == shown);
            variants.push_back(Photograph(object, view, shown->ShadowIndex));
        }
        if (items.empty()) variants.push_back(Photograph(object, view, 0));
    }
    for (auto* item : items) item->Object().SetActive(true);
    object.SetRotation(front);
    const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - begun;
    Engine::Log::Message("Final rendered in " + std::to_string(Base::Round(float(taken.count()))) + " ms");
    return all;
}

void FinalRenderer::ApplyCustomColors(const Engine::SceneObject& object) const {
    for (auto* body : object.GetAllBelow<Engine::MeshRenderer>()) {
        const auto* marker = body->Object().GetAbove<FinalRendererMaterialMarker>();
        const auto own = std::ranges::find(customIndividualRenderingMaterialSettings,
                                           marker ? marker->target : "Common", &IndividualSettings::target);
        if (own == customIndividualRenderingMaterialSettings.end()) continue;
        if (own->SetAlbedo) body->OwnMaterial().SetColor("_Color", own->AlbedoColor);
        if (own->SetEmission) body->OwnMaterial().SetColor("_EmissionColor", own->EmissionColor);
    }
}

FinalRenderedResult FinalRenderer::Masked(std::shared_ptr<Texture> picture) const {
    FinalRenderedResult result;
    const auto mask = maskTexture ? CutOut(*maskTexture) : nullptr;
    auto pixels = picture->ChangePixels();
    for (int y = 0; mask && y < picture->height; ++y)
        for (int x = 0; x < picture->width; ++x) {
            const float shown = mask->Pixel(x * mask->width / picture->width, y * mask->height / picture->height).a;
            auto* pixel = &pixels[std::size_t((y * picture->width + x) * 4)];
            for (int channel = 0; channel < 4; ++channel) pixel[channel] = std::uint8_t(float(pixel[channel]) * shown);
        }
    result.Subject = FinalRenderedResult::RenderedSprite::Whole(std::move(picture));
    result.Shadow = FinalRenderedResult::RenderedSprite::Whole(std::make_shared<Texture>(1, 1));
    return result;
}

FinalRenderedResult FinalRenderer::Photograph(Engine::SceneObject& object, const View& view, int shadowIndex) const {
    object.SetPosition({});
    const auto [min, max] = Engine::BoundsOfTree(object);
    const float top = max.y, width = std::max({max.x, -min.x, max.z, -min.z});

    auto& camera = Engine::App().scenes.Add("Camera of the result").Add<Engine::Camera>();
    camera.layers = 1u << Stand;
    camera.orthographic = false;
    camera.fieldOfView = 24;
    camera.near = 0.5f;
    camera.far = 50;
    const float narrow = std::min(resultImageSize.x / resultImageSize.y, 1.0f); // there is less room at its sides
    const float distance =
        std::max(top, 2 * width / narrow) * 1.25f / (2 * std::tan(12 * Base::DegreesToRadians)) + width;
    camera.Object().SetEuler({view.pitch, 0, 0});
    camera.Object().SetPosition(Vector3(0, top / 2, 0) - camera.Object().Rotation() * Vector3::Forward * distance);

    FinalRenderedResult result;
    const auto subject = Take(camera, resultImageSize * float(resultRenderScale));
    const bool isCut = kind == Kind::CutByMask;
    result.Subject = isCut ? FinalRenderedResult::RenderedSprite::Whole(Engine::App().drawing.Device()->Read(*subject))
                           : FinalRenderedResult::RenderedSprite::Taken(subject);
    Correct(*result.Subject->Image, gammaCorrectionSettings);
    for (int i = 0; i < contourCorrection; ++i) CorrectContour(*result.Subject->Image);
    if (isCut) {
        camera.Object().DestroyNow();
        return Masked(result.Subject->Image);
    }
    const auto shadow = std::size_t(shadowIndex) < shadowReplacements.size()
                            ? CutOut(*shadowReplacements[std::size_t(shadowIndex)])
                            : TakeShadow(object, camera, top, width);
    Correct(*shadow, shadowGammaCorrectionSettings);
    result.Shadow = FinalRenderedResult::RenderedSprite::Cut(*shadow);
    camera.Object().DestroyNow();
    return result;
}

std::shared_ptr<Texture> FinalRenderer::TakeShadow(Engine::SceneObject& object, Engine::Camera& camera, float top,
                                                   float width) const {
    // On a wall it is what the picture hides, a little to the side.
    if (onWall) object.SetPosition({width * 0.05f, -0.04f * top, 0});
    std::optional<Thrown> thrown;
    if (!onWall) thrown.emplace(object);
    const float finer = shadowSteps == 3 ? 4 : shadowSteps == 2 ? 2 : 1;
    const auto shadow =
        Engine::App().drawing.Device()->Read(*Take(camera, resultImageSize * (float(resultRenderScale) / finer)));
    thrown.reset();
    if (!onWall) FadeOut(*shadow, camera, shadowFadeNear, shadowFadeFar);
    for (int i = 0; i < 2; ++i) {
        Blur(*shadow, blur, 1, shadow->width, shadow->width, shadow->height);
        Blur(*shadow, blur, shadow->width, 1, shadow->height, shadow->width);
    }
    auto pixels = shadow->ChangePixels();
    for (std::size_t i = 3; i < pixels.size(); i += 4)
        pixels[i] = static_cast<std::uint8_t>(float(pixels[i]) * shadowStrength);
    return shadow;
}

} // namespace QuonMinigames
