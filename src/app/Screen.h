/*
 * Brings the headers of widgets, models, player and engine into one include, and gives app a
 * second set of names for some of their types. The aliases make no new types: Checkbox and Tab are
 * both Toggle, IconButton and TextButton both Button, Dialog and Scroller both Object. Two
 * overloads that differ only by such a pair are therefore the same function declared twice.
 */
#pragma once

// All that a screen's .cpp usually needs, for whoever writes a new one.

#include <fmt/ranges.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "app/Names.h"
#include "app/menus/HeroLists.h"
#include "app/menus/Payments.h"
#include "app/menus/UiScreen.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "maps/MapSet.h"
#include "models/display/DisplayModels.h"
#include "models/game/GameModel.h"
#include "models/game/RankInfoModel.h"
#include "models/game/ShopModels.h"
#include "models/knowledge/KnowledgeModels.h"
#include "models/powers/PowerModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/skins/SkinModels.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/PlayerEvents.h"
#include "util/Constants.h"
#include "util/Log.h"
#include "widgets/CashText.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/HandedScreen.h"
#include "widgets/screens/ScreenTransition.h"

namespace app {

using async::Seconds;
using engine::InputField;

// What is a sprite already, as that of a map.
using widgets::GetSprite;
// The using line above it is needed: without it, unqualified lookup in app would stop here and
// miss the overloads of widgets.
inline const Sprite* GetSprite(const Sprite* sprite) { return sprite; }

// As documents call them.
using Checkbox = Toggle;
using Choice = engine::Dropdown;
using Dialog = Object;
using IconButton = Button;
using Scroller = Object;
using SliderBar = engine::Slider;
using Tab = Toggle;
using TextButton = Button;
using TextField = InputField;

}  // namespace app
