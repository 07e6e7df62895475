#include "meta/account/PictureDownloads.h"

#include "engine/time/Ask.h"
#include "meta/account/Account.h"
#include "meta/crafts/CraftedThings.h"

#include <algorithm>

namespace Dodi {

void PictureDownloads::Begin() {
    loading.Start([this] { return Load(); });
}

Engine::Routine PictureDownloads::Load() {
    std::vector<std::string> missing = CraftPictures::Names(false);
    const auto keep = [this, account = authorization.Account()](const auto& picture) {
        const bool isNews = account == authorization.Account() && !CraftPictures::Read(picture.id);
        if (isNews) CraftPictures::Write(picture.id, picture.binaryData.content);
    };
    const auto loadNext = [&]() -> Engine::Routine {
        while (!missing.empty()) {
            const std::vector<ZephOnline::BinaryInfo> next{{.id = std::move(missing.back()), .hash = {}}};
            missing.pop_back();
            co_await Engine::Ask<bool>([&](auto answer) { server.GetAllStoredBinaries(next, keep, answer); });
        }
    };
    std::vector<Engine::OwnRoutine> chains(std::max(config.DownloadThreads, 1));
    for (auto& chain : chains) chain.Start(loadNext);
    for (auto& chain : chains) co_await chain;
}

} // namespace Dodi
