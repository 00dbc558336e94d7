#pragma once

namespace tilvora {

/// Makes what this game has of modules once the configuration is known: banners where it stands in a web page, and a
/// slot machine where the configuration wants one. Phones and desktops have neither.
void startModules();

}  // namespace tilvora
