#pragma once

#include <map>
#include <memory>
#include <string>

#include "device/art/Piece.h"

namespace tilvora {

/// A symbol's file: its parts, and the shapes and colours that they share.
struct SymbolFile {
    std::unique_ptr<Piece> root;
    Rect box;                                        // of the symbol, as its maker gave it
    Rect drawn;                                      // of what is in it
    std::map<std::string, std::string> definitions;  // by id

    /// The box of a copy whose parts were changed: the symbol's own, moved at each edge by as much as the parts there.
    Rect boxOf(const Piece& copy) const;

    /// None when there is no such file or it cannot be read.
    static std::shared_ptr<const SymbolFile> read(const std::string& name);
};

}  // namespace tilvora
