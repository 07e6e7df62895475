/*
 * Looks up texts and fills in their placeholders.
 */
#include "minigames/framework/MinigameTexts.h"

#include "engine/app/Application.h"
#include "engine/text/Languages.h"

namespace QuonMinigames {

std::string TextOf(const std::string& term) {
    const std::string* text = Engine::App().languages.Find(term);
    return text ? *text : term;
}

std::string ChectPastingValues(std::string text, std::initializer_list<Base::TextArgument> values) {
    if (values.size() == 0) return text;
    std::size_t open = text.find('{');
    // Numbers the placeholders for FormatList(): "{COUNT} of {MAX}" becomes "{0} of {1}". A brace
    // that is never closed ends the loop, and the rest stays as it is.
    for (int index = 0; open != std::string::npos; ++index) {
        const std::size_t close = text.find('}', open);
        if (close == std::string::npos) break;
        text.replace(open + 1, close - open - 1, std::to_string(index));
        open = text.find('{', open + 2);
    }
    return Base::FormatList(text, values);
}

} // namespace QuonMinigames
