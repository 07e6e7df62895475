/*
 * Writes the player's choices as the text of one JSON object, one entry per choice.
 */
#include "minigames/framework/MinigameResult.h"

#include "engine/content/Json.h"

namespace QuonMinigames {

std::string MinigameResult::GetData() const {
    Engine::Json data = Engine::Json::Object();
    for (auto& [key, value] : FinalDataResult) data.Append(key, value);
    return data.ToText();
}

} // namespace QuonMinigames
