// A player has left a co-op match for good. The others go on with what he had. Every peer does the same at the same
// tick.
#include <fmt/core.h>

#include <algorithm>

#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/match/InputManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/towers/Tower.h"
#include "simulation/towers/TowerManager.h"
#include "util/ExactFloats.h"

namespace simulation {

namespace {

// Over the players there and back, the last and the first twice: 0 1 2 2 1 0 0 1...
class SnakeOrder {
public:
    // Only a reference is kept, so the list must outlive this object, and it must not be changed
    // while turns are taken.
    explicit SnakeOrder(const std::vector<int>& players) : players_(players) {}
    int Next() {
        // With three players `at` runs from 0 to 5. For 3 the index is 2 * 3 - 1 - 3 = 2, for 5 it
        // is 0. An empty list would mean a modulo by zero, so there must be at least one player.
        const std::size_t count = players_.size(), at = next_++ % (2 * count);
        return players_[at < count ? at : 2 * count - 1 - at];
    }

private:
    const std::vector<int>& players_;
    std::size_t next_ = 0;
};

}  // namespace

std::vector<int> Simulation::PlayersInOrder() const {
    std::vector<int> players;
    for (const auto& [index, input] : inputManagers) players.push_back(index);
    // Sorted by number, so that the order in which things are handed out does not hang on the
    // order inside the container and is the same for every peer.
    std::sort(players.begin(), players.end());
    return players;
}

InputManager* Simulation::RemoveInputManager(int removedPlayer) {
    // Looked up before the removal, since afterwards the number leads nowhere. Null when the
    // player had no input manager.
    InputManager* const input = InputExists(removedPlayer) ? &GetInputManager(removedPlayer) : nullptr;
    inputManagers.Remove(removedPlayer);
    return input;
}

void Simulation::RemovePlayer(int index) {
    const ExactFloats exact;
    // Cash comes first, while the leaving player still has his input manager. From the removal on
    // PlayersInOrder() no longer names him, and the sharing of towers and inventory relies on
    // that.
    if (IsCashManagerSetupForPlayer(index)) ShareOutCash(index);
    InputManager* const input = RemoveInputManager(index);
    // With nobody left there is nobody to give to, and the turns below would divide by zero.
    if (inputManagers.IsEmpty()) return;

    // Stays empty if he had no input manager. His inventory is then still shared out, only without
    // places that go along with a tower.
    GiftedTowers towersGifted;
    if (input) {
        towersGifted = RedistributeTowers(index);
        // Sent after the towers have changed hands, so that listeners find the new owners.
        input->BroadcastOnTowerOwnerReassigned();
    }
    if (towerInventories_.Contains(index)) {
        RedistributePlayerInventory(GetTowerInventory(index), towersGifted);
        RedistributePlacementAreaInventory(index);
    } else {
        LogError(fmt::format("No tower inventory for Index: {} to redistribute!", index));
    }
    AbilitiesChanged();
}

// The most valuable tower first. What a tower made, and what it has in the air, goes with it.
Simulation::GiftedTowers Simulation::RedistributeTowers(int removedPlayer) {
    struct Made {
        Tower* tower;
        int parentId;  // -1 when it made itself
    };
    std::vector<Tower*> towers;
    std::vector<Made> subTowers;
    for (Tower& tower : factory.GetUncast<Tower>()) {
        if (tower.owner != removedPlayer) continue;
        // Towers made by another tower are set apart, so they take no turn of their own as long as
        // their parent is among those given away.
        if (ParentTower* parent = tower.entity->GetBehavior<ParentTower>())
            subTowers.push_back({&tower, parent->parentTowerId});
        else towers.push_back(&tower);
    }
    std::vector<Projectile*> shots;
    for (Projectile& shot : factory.GetUncast<Projectile>())
        if (shot.Owner() == removedPlayer) shots.push_back(&shot);
    // Stable, so towers of equal worth keep the order of the factory and the peers do not come
    // apart over a tie.
    std::stable_sort(towers.begin(), towers.end(), [](const Tower* a, const Tower* b) { return a->worth > b->worth; });

    const std::vector<int> players = PlayersInOrder();
    SnakeOrder snake(players);
    GiftedTowers gifted;
    const auto give = [&](Tower& tower, int player) {
        tower.owner = player;
        // A shot is struck off the list as soon as it has followed its tower. What is left at the
        // end was fired by none of the towers handed over.
        std::erase_if(shots, [&](Projectile* shot) {
            if (shot->EmittedBy() != &tower) return false;
            shot->shooter.player = player;
            return true;
        });
    };
    // The order there and back evens out the worth. Towers of 900, 500, 400 and 300 for players 1
    // and 3 go to 1, 3, 3, 1, which makes 1200 against 900; plain turns would give 1300 against
    // 800.
    for (Tower* tower : towers) {
        const int player = snake.Next();
        // Power towers change hands too, but are not listed as gifts, so the inventories do not
        // count them. The same goes for towers made by others.
        if (!tower->Definition().isPowerTower) gifted.push_back({player, tower});
        std::erase_if(subTowers, [&](const Made& made) {
            if (made.parentId != tower->Id) return false;
            give(*made.tower, player);
            return true;
        });
        give(*tower, player);
    }
    // Without whoever made them they would belong to nobody.
    for (const Made& orphan : subTowers) give(*orphan.tower, snake.Next());
    // The same snake goes on here, so the loose shots do not start again with the first player.
    for (Projectile* shot : shots) shot->shooter.player = snake.Next();
    towerManager->ReassignDeparted(removedPlayer, players.front());
    // Grouped by player for the inventory pass. Being stable, it keeps the most valuable tower
    // first within each group.
    std::stable_sort(gifted.begin(), gifted.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    return gifted;
}

void Simulation::RedistributePlayerInventory(TowerInventory& removedInventory, const GiftedTowers& towersGifted) {
    constexpr int kUnlimited = TowerInventory::kUnlimited;
    // Moves one place. An unlimited giver loses nothing and passes nothing on; an unlimited
    // receiver stays unlimited while the giver still goes down by one.
    const auto hand = [](int& from, int& to) {
        if (from == kUnlimited) return;
        --from;
        if (to != kUnlimited) ++to;
    };
    for (const auto& [player, tower] : towersGifted) {
        TowerInventory& inventory = GetTowerInventory(player);
        const TowerModel& definition = tower->Definition();
        if (model->distributeInventory) {
            // The place that the standing tower takes up moves with it, in the total and in its
            // kind, before CreatedTower counts the tower for its new owner.
            hand(removedInventory.totalTowerMax, inventory.totalTowerMax);
            TowerInventory::Kind* from = removedInventory.kinds.Find(definition.baseId);
            TowerInventory::Kind* to = inventory.kinds.Find(definition.baseId);
            if (from && to) hand(from->max, to->max);
        }
        inventory.CreatedTower(definition);
    }
    if (!model->distributeInventory) return;

    const std::vector<int> players = PlayersInOrder();
    std::size_t cursor = 0;
    // Plain turns from the lowest number, not the snake. One cursor serves kinds, total, free
    // towers and discounts: if three places of one kind go to players 1, 3, 1, the next kind
    // starts with 3.
    const auto next = [&]() -> TowerInventory& { return GetTowerInventory(players[cursor++ % players.size()]); };
    for (auto& [baseId, kind] : removedInventory.kinds) {
        while (kind.max != kUnlimited && kind.max > 0) {
            TowerInventory& inventory = next();
            // If the receiver does not have this kind, the place is lost. It must be counted down
            // all the same, or the loop would not end.
            if (TowerInventory::Kind* to = inventory.kinds.Find(baseId)) hand(kind.max, to->max);
            else --kind.max;
            if (removedInventory.totalTowerMax > 0) hand(removedInventory.totalTowerMax, inventory.totalTowerMax);
        }
    }
    // What is left of the total once the places of the kinds are gone is dealt on its own.
    while (removedInventory.totalTowerMax != kUnlimited && removedInventory.totalTowerMax > 0)
        hand(removedInventory.totalTowerMax, next().totalTowerMax);
    for (auto& [baseId, charges] : removedInventory.freeTowers) {
        // Unlimited charges cannot be counted down one by one, so they are passed over and not
        // handed on.
        if (charges >= TowerInventory::kUnlimitedCharges) continue;
        for (; charges > 0; --charges) next().AddFreeTowers(baseId, 1);
    }
    for (TowerDiscount& discount : removedInventory.towerDiscounts) {
        if (discount.charges >= TowerInventory::kUnlimitedCharges) continue;
        for (; discount.charges > 0; --discount.charges) {
            next().AddTowerDiscount(discount.id, discount.towers, 1, discount.multiplier, discount.subtraction);
        }
    }
    OnTowerInventoryChanged.Raise();
}

void Simulation::RedistributePlacementAreaInventory(int removedPlayer) {
    std::vector<int>& left = GetPlacementAreaInventory(removedPlayer);
    for (auto& [index, areas] : placementAreaInventories_) {
        if (index == removedPlayer) continue;
        // Everyone who stays gets all the areas, not a share of them. An area he already has is
        // not added twice: {3} with {1, 3} left behind becomes {3, 1}.
        for (const int area : left)
            if (std::find(areas->begin(), areas->end(), area) == areas->end()) areas->push_back(area);
        if (InputExists(index)) GetInputManager(index).SetPlacementAreas(areas);  // he sees that he may build there
    }
    left.clear();
}

}  // namespace simulation
