/*
 * Carries the start from the first graphics to the running interface. The constructor waits for
 * the graphics, then the splash goes up, and the rest of the start follows once it can be seen.
 * The interface borrows the splash, so loadUI has to come after onRootCreated and before
 * initConfig.
 */
#include "game/start/Tilvora.h"

#include <optional>

#include "base/App.h"
#include "base/Files.h"
#include "base/Http.h"
#include "base/Loose.h"
#include "base/Services.h"
#include "base/Time.h"
#include "base/Xml.h"
#include "device/Stage.h"
#include "framework/PARAMETERS.h"
#include "framework/resources/Configuration.h"
#include "framework/resources/ResourceEvent.h"
#include "game/page/PageModules.h"
#include "logic/manager/LogicManager.h"
#include "logic/page/ContainerManager.h"

namespace tilvora {

Tilvora::Tilvora() {
    PARAMETERS::instance().init(PARAMETERS::GAME_TILVORA, app().parameter("Enviroment"));
    stage().listen(GRAPHICS_READY, this, &Tilvora::onRootCreated);
}

Tilvora::~Tilvora() {
    // The stage holds the splash too, so letting go of the pointer would leave it there. The
    // object itself outlives `_ui`, which is declared later and therefore goes first.
    if (_splash) _splash->destroy();
}

void Tilvora::connectAhead() {
    const std::optional<Xml> file = parseXml(files().readApp("Config.xml").value_or(""));
    // Without a readable configuration there are no servers to name, and the start goes on without
    // this head start.
    if (!file) return;
    const Configuration settings = readConfiguration(*file, toInt(app().parameter("port")));
    for (const std::string& server : {settings.resourcesURL, settings.fixedRestURL}) http().connectAhead(server);
}

void Tilvora::onRootCreated() {
    if (_splash) return;  // the graphics came back
    _splash = std::make_shared<Splash>();
    stage().top()->add(_splash);
    time().after(0, this, &Tilvora::doTheRestOfInit);  // once the splash is seen
}

void Tilvora::loadUI() {
    _ui = std::make_unique<TilvoraUI>(*_splash);
    _ui->init();
    // Whoever only loads the page anew finds their game again.
    if (services().page->isAvailable())
        ContainerManager::instance().handshakeWithContainer({&logic().home, &GoingHome::goHomeAfterError});
}

void Tilvora::initConfig() {
    // Takes back the words of an earlier try that failed; otherwise they would cover whatever is
    // shown next.
    _splash->showProblem("");
    // Listens before the configuration begins, so that an event sent during that call is heard as
    // well.
    _ui->listen(ResourceEvent::UI_ADD_TO_STAGE_READY, this, &Tilvora::uiReadyAddToStage);
    _ui->initConfig();
    startModules();
}

void Tilvora::showProblem(const std::string& key) {
    _splash->showProblem(key);
}

}  // namespace tilvora
