#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "tests/online/GameServer.h"

#include <regex>

// Compiles the service that ARCHITECTURE.md shows word by word, and sends its request.

namespace Followed {

using namespace ZephOnline;
#include "handbook/Request.h"

/// Server of the example. The config of the service comes from the handbook, too.
struct GameServer : ::GameServer {
    template <class Config>
    std::shared_ptr<Config> Settings() {
        const std::string handbook = *Engine::Files::Read("ARCHITECTURE.md");
        std::smatch file;
        std::regex_search(handbook, file, std::regex(R"(online/DiaryConfig\.json` \|[^\n]*?`(\{[^`]*\})`)"));
        auto config = std::make_shared<Config>();
        EXPECT_TRUE(Engine::FromJson(*Engine::Json::Parse(file.str(1)), *config));
        config->localUrlPrefix = server.Address("");
        return config;
    }
};

#include "handbook/RequestTest.h"

} // namespace Followed
