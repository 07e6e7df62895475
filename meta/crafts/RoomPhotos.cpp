/*
 * Renders photographs of rooms and hands those of finished ones to CraftPictures as JPEG. Later
 * requests look in memory first, through weak references that don't keep a photo alive, and then
 * read the stored picture.
 */
#include "meta/crafts/RoomPhotos.h"

#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "meta/crafts/CraftedThings.h"
#include "rooms/locations/RoomImageRenderer.h"

namespace Dodi {

static std::string NameOf(RoomType type) { return "photo_" + Base::NameOf(type); }

std::shared_ptr<Engine::Texture> RoomPhotos::Take(Room& room, RoomType type, bool isFinished) {
    auto photo = RenderRoom(room, 2);
    if (!photo || !isFinished) return photo;
    CraftPictures::Add(NameOf(type), Engine::ToJpeg(*photo)); // it travels with the save, ten times smaller
    seen[type] = photo;
    return photo;
}

std::shared_ptr<Engine::Texture> RoomPhotos::Of(RoomType type) {
    // Creates an empty entry for an unknown room. That is harmless: its lock() fails, so the next
    // call tries the stored picture again.
    auto& known = seen[type];
    if (auto photo = known.lock()) return photo;
    const auto file = CraftPictures::Read(NameOf(type));
    if (!file) return nullptr;
    const auto photo = Engine::ReadPicture(*file, NameOf(type));
    if (!photo) return nullptr;
    known = *photo;
    return *photo;
}

} // namespace Dodi
