#!/usr/bin/env python3
"""Checks that a file includes its own layer and those below, never one above, that only base and device know libraries,
that the interface knows the models and controllers of the logic, not what works behind them, and that the folders of a
layer keep their order."""
import pathlib
import re
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent
LAYERS = ["base", "logic/rules", "framework/protocol", "device", "framework", "logic", "ui", "game"]  # from below
SHARED = {"base", "logic/rules", "framework/protocol"}  # what the local server links too: nothing of it needs a screen
LIBRARY = re.compile(r"(SDL|GLES|EGL|curl/|openssl/|pugixml|nlohmann|librsvg|pango|cairo|glib|gio/|png|jpeg)")
LIBRARIES_ALLOWED = {"base": re.compile(r"(curl/|openssl/|pugixml|nlohmann)"),
                     "device": re.compile(r"(SDL|GLES|EGL|pugixml|librsvg|pango|cairo|glib|gio/|png|jpeg)")}
BEHIND = re.compile(r"logic/(manager|channel|community|session)/")  # works behind the controllers
SEE_BEHIND = ("src/game/start/", "src/ui/root/DC.",  # put the program together
              "src/ui/assets/RoomTheme.")  # asks the service for a room's look
INCLUDE = re.compile(r'^\s*#\s*include\s*([<"])([^>"]+)[>"]')


def folders_in_order():
    """The folders of each layer, from below, as the tables of src/README.md tell them."""
    order, layer = {}, None
    for line in (ROOT / "src/README.md").read_text(encoding="utf-8").splitlines():
        if match := re.match(r"\| in `(\w+)/`", line):
            layer = order.setdefault(match[1], [])
        elif layer is not None and (match := re.match(r"\| `(\w+)` \|", line)):
            layer.append(match[1])
        elif not line.startswith("|"):
            layer = None
    return order


FOLDERS = folders_in_order()


def layer_of(path):
    return max((layer for layer in LAYERS if path == layer or path.startswith(layer + "/")), key=len, default=None)


def place_of(path):
    """Its layer, and the place of its folder in the layer's order; none for what stands in no such folder."""
    layer, folder = path.removeprefix("src/").split("/")[:2]
    return layer, next((place for place, name in enumerate(FOLDERS.get(layer, [])) if name == folder), None)


def looks_up(path, target):
    """Whether a file sees a folder of its layer that stands above its own."""
    (layer, own), (other_layer, other) = place_of(path), place_of(target)
    return layer == other_layer and None not in (own, other) and other > own


def faults(file, path, layer, may_see, allowed):
    for number, line in enumerate(file.read_text(encoding="utf-8").splitlines(), 1):
        match = INCLUDE.match(line)
        if not match:
            continue
        bracket, target = match.groups()
        if bracket == "<":
            if LIBRARY.match(target) and not (allowed and allowed.match(target)):
                yield f"{path}:{number}: {target} is a library that {layer} must not know"
        elif target.startswith("."):
            yield f"{path}:{number}: includes are written from src, not as {target}"
        elif layer_of(target) is not None and layer_of(target) not in may_see:
            yield f"{path}:{number}: {layer} must not see {target}"
        elif layer in ("ui", "game") and BEHIND.match(target) and not path.startswith(SEE_BEHIND):
            yield f"{path}:{number}: a view tells a controller instead of seeing {target}"
        elif looks_up(path, target):
            yield f"{path}:{number}: {path.split('/')[2]} stands below {target}"


def main():
    found = [f"{folder.relative_to(ROOT)}: has no place in the tables of src/README.md"
             for folder in sorted((ROOT / "src").glob("*/*/"))
             if folder.is_dir() and place_of(f"{folder.parent.name}/{folder.name}")[1] is None]
    for file in sorted((ROOT / "src").rglob("*")):
        if file.suffix not in (".h", ".cpp"):
            continue
        inside = file.relative_to(ROOT / "src").as_posix()
        layer = layer_of(inside)
        if layer is None:
            found.append(f"src/{inside}: stands in no layer")
            continue
        may_see = set(LAYERS[: LAYERS.index(layer) + 1])
        found += faults(file, f"src/{inside}", layer, may_see, LIBRARIES_ALLOWED.get(layer))
    for file in sorted((ROOT / "localserver").rglob("*.*")):
        if file.suffix in (".h", ".cpp"):
            found += faults(file, file.relative_to(ROOT).as_posix(), "localserver", SHARED, None)
    print("\n".join(found) if found else "Includes: every layer and folder sees only itself and those below.")
    return 1 if found else 0


if __name__ == "__main__":
    sys.exit(main())
