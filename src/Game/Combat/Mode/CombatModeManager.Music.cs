using System.Numerics;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Combat.Mode;

/// <content>Each gang has its own music, and so have leaders. It grows with the fight.</content>
public sealed partial class CombatModeManager
{
    /// <summary>Layers join when so much of all opponents' health is left.</summary>
    private const float HalfWon = 0.85f, NearlyWon = 0.6f, Opened = 0.9f;

    /// <summary>Whoever stands so near will fight, too; others only live in the same street.</summary>
    private const float AtHand = 15f;

    private string _music = "";
    private int _missingLayers;
    private int _mostHealth;
    private bool _isWon;

    public static string FactionCombatBGM(CharacterFaction faction) => faction switch
    {
        CharacterFaction.GarudaJaya or CharacterFaction.NusaPerkasa or CharacterFaction.BaraSakti => "CombatBGM_School",
        CharacterFaction.TheHeritage => "CombatBGM_Heritage",
        CharacterFaction.TheStrays => "CombatBGM_Strays",
        CharacterFaction.Crown => "CombatBGM_Crown",
        _ => "CombatBGM",
    };

    private void PlayCombatMusic()
    {
        (_music, _mostHealth, _isWon) = ("", 0, false);
        FollowFight();
    }

    /// <summary>Raised fists alone have the first layer; whoever stands there brings his gang's piece before the first blow.</summary>
    private void FollowFight()
    {
        CharacterFaction faction = CharacterFaction.None;
        bool isBossSeen = false;
        bool isAnybodyLeft = false;
        Vector3 player = _players.PlayerTransform?.Position ?? Vector3.Zero;
        int health = 0;
        IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
        for (int i = 0; i < enemies.Count; i++)
        {
            if (enemies[i] is { CurrentHealth: > 0 } enemy && (enemy.IsInCombat || Vector3.DistanceSquared(enemy.Transform.Position, player) < AtHand * AtHand))
            {
                isAnybodyLeft = true;
                health += enemy.IsInCombat ? enemy.CurrentHealth : 0;
                isBossSeen |= enemy.rank == EnemyRank.Boss;
                faction = faction == CharacterFaction.None ? enemy.characterData?.faction ?? faction : faction;
            }
        }

        if (health == 0 && _mostHealth > 0)
        {
            // It is over; the piece plays until the fists are down.
            if (!isAnybodyLeft && !_isWon)
            {
                _isWon = true;
                _audio.PlaySFX("Won");
            }

            return;
        }

        _mostHealth = Math.Max(_mostHealth, health);
        float left = _mostHealth == 0 ? 1f : (float)health / _mostHealth;
        int missing = _mostHealth == 0 ? 3 : isBossSeen ? left > Opened ? 1 : 0 : left > HalfWon ? 2 : left > NearlyWon ? 1 : 0;
        string music = isBossSeen ? "BossBGM" : FactionCombatBGM(faction);
        if (music != _music || missing < _missingLayers)
        {
            (_music, _missingLayers) = (music, missing);
            _audio.PlayMusic(music, missing);
        }
    }
}
