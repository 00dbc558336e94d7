#pragma once

namespace tilvora {

/// How many frames old the content of the window's buffer is that is drawn into now; 0 when it is lost.
int bufferAge();

}  // namespace tilvora
