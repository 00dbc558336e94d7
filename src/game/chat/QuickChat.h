#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace tilvora {

// What players can say at a table with one tap. A line travels as "emoji_wink" or "word_good_luck".

/// The faces that are packaged.
inline constexpr std::array<std::string_view, 16> EMBEDED_EMOJI_ARR = {
    "hearts_smiley", "bored",  "cool", "satisfy", "shock",      "sleep", "anger",   "sweat_smiley",
    "tongue_smiley", "anger2", "wink", "cry",     "heart_eyes", "party", "problem", "tears_laugh"};

/// As the room catalogue has them.
struct ChatOffer {
    std::vector<std::string> emoji;  // names; the two that the player sends most come first
    std::vector<std::string> words;  // keys of phrases
};
ChatOffer chatOffer();

/// The player has sent this face once more. Later offers follow.
void countEmoji(const std::string& name);

/// What a line with a phrase says in the current language.
std::string phraseOf(const std::string& line);

}  // namespace tilvora
