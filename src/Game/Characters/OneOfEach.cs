using Corvane.Engine;
using Corvane.Engine.Localisation;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.UI;

namespace Corvane.Game.Characters;

/// <summary>
/// Nobody is in town twice. As soon as a quest needs whom the player has chosen to be, the player is the gang's leader again, in
/// the next moment in which he has his hands free.
/// </summary>
public sealed class OneOfEach
{
    private readonly CharacterManager _characters;
    private readonly GameManager _game;
    private readonly PlayerRegistry _players;
    private readonly ICombatModeService _fights;
    private readonly UIRegistry _screens;
    private readonly Texts _texts;

    public OneOfEach(QuestWorldSpawner questPeople, CharacterManager characters, GameManager game, PlayerRegistry players, ICombatModeService fights, UIRegistry screens, Texts texts)
    {
        (_characters, _game, _players, _fights, _screens, _texts) = (characters, game, players, fights, screens, texts);

        // Whom a quest lends has his place in it.
        questPeople.IsPlayed = who => who.Length > 0 && !characters.HasQuestCharacterOverride() && characters.GetCurrentCharacter()?.characterId == who;
        questPeople.Missed += GiveBack;
    }

    private bool HasHandsFree => !_game.IsLoading && !_game.IsInteractionLocked && _fights.GetCurrentCombatState() == CombatModeState.Normal
        && _players.PlayerManager is { Grounded: true, IsMovementEnabled: true, IsSitting: false, IsRiding: false };

    private void GiveBack(string person)
    {
        if (HasHandsFree && _characters.GetDefaultCharacter() is { } leader && leader.characterId != person && _characters.GetCurrentCharacter() is { } chosen)
        {
            _characters.SetCurrentCharacter(leader);
            _characters.SetPlayerSelectedCharacter(leader);
            _game.RefreshPlayerCharacterInPlace();
            _screens.ShowLeaderboardToast(_texts.Get("CHAR_GIVEN_BACK", values: [chosen.characterName, leader.characterName]));
        }
    }
}
