/*
 * Chooses who the player is and where he stands, from the menu's start to a change of character in
 * the middle of a scene. A start goes from StartGame through ContinueStartGame to StartIn, which
 * sets a Journey that carries LoadPlayer as its callback. LoadPlayer settles character and place
 * and leaves the rest to Replace, which destroys the old player, copies the new one and has
 * InitializePlayer register it. PlacePlayer ends in the same Replace, or in TeleportPlayer when
 * the character stays. Places come from _availableSpawnPoints, which RegisterSpawnPoint has to
 * fill before a player is placed.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Characters;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Core;

/// <summary>Starts games, and creates, replaces and moves the player.</summary>
public sealed partial class GameManager
{
    /// <summary>
    /// TeleportPlayer takes and releases its hold under this one name; with two different names the
    /// player would stay held.
    /// </summary>
    private const string ArrivalHold = "arrival";

    /// <summary>So far below his feet somebody who goes on has the ground, and so much room about his body.</summary>
    private const float GroundBelow = 1f, BodyRoom = 0.25f;

    /// <summary>Where the player stands on his own feet, or beside what he rides, as x, y and z, and the way he looks; nothing while he does anything else.</summary>
    internal float[]? StandingPlace => !IsLoading && _playerRegistry.PlayerManager is { Grounded: true, IsSitting: false, Standing: var feet, ViewYaw: var yaw } ? [feet.X, feet.Y, feet.Z, yaw] : null;

    /// <summary>
    /// Being async void, it can't be awaited by its caller. The flag turns away a second press
    /// while the first still loads or waits, and the finally block clears it on every way out, so
    /// that a failed load can be tried again.
    /// </summary>
    public async void StartGame()
    {
        if (_isStartingFromMenu)
        {
            return;
        }

        _isStartingFromMenu = true;
        try
        {
            // A slot that can't be read is not empty: loading it tells why, and no new game takes its place.
            bool loading = _saves.GetSlotState(_saves.GetSelectedSlot()) != SlotState.Empty;
            Log.Info(loading ? "LOAD GAME" : "NEW GAME");
            if (loading && !await _saves.LoadGameAsync())
            {
                return;
            }

            if (!loading)
            {
                _saves.ResetForNewGame();
            }

            // The menu may still be on its way in.
            while (IsLoading && this.IsAlive())
            {
                // Yielding gives the running switch its turn; a plain loop would block the thread.
                // The loop also ends when this component is destroyed meanwhile, which is why it
                // is checked again before the start goes on.
                await Task.Yield();
            }

            if (this.IsAlive())
            {
                ContinueStartGame(loading);
            }
        }
        finally
        {
            _isStartingFromMenu = false;
        }
    }

    /// <summary>Goes to a scene and spawns the player there from a character's template.</summary>
    public void StartGame(SceneSO scene, string playerTemplate, bool noAds, bool saveGame)
    {
        // An unknown template ends the call without a message. No saved profile is passed, so the
        // player arrives at a spawn point and not where he once stood.
        if (Host.Assets.Get<Template>(playerTemplate) is { } template)
        {
            StartIn(scene, template, saveGame, _characters.GetCharacterStats(template));
        }
    }

    /// <summary>
    /// The first place registered under a position keeps it; a second is ignored until the position
    /// is unregistered.
    /// </summary>
    public void RegisterSpawnPoint(SpawnPosition position, Transform place) => _availableSpawnPoints.TryAdd(position, place);

    public void UnregisterSpawnPoint(SpawnPosition position) => _availableSpawnPoints.Remove(position);

    public Transform? GetSpawnPoint(SpawnPosition position) => _availableSpawnPoints.GetValueOrDefault(position);

    public void TeleportPlayer(SpawnPosition spawnPoint, string? physicalSceneName)
    {
        // A blank scene name means the current scene. Nothing moves unless the spawn point is
        // alive and belongs to the scene so named.
        string scene = string.IsNullOrWhiteSpace(physicalSceneName) ? CurrentScene?.sceneName ?? "" : physicalSceneName;
        if (TryGetSpawnPointInScene(spawnPoint, scene) is { } place)
        {
            Run(TeleportPlayer(scene, place.Position, place.Rotation));
        }
    }

    /// <summary>
    /// As a coroutine it does nothing until it is run. The move itself happens in the first step;
    /// the hold lasts 0.2 seconds longer.
    /// </summary>
    public IEnumerator TeleportPlayer(string targetScene, Vector3 position, Quaternion rotation)
    {
        if (GetPlayer() is not { } player || World.GetScene(targetScene) is not { } scene)
        {
            yield break;
        }

        PlayerManager? manager = _playerRegistry.PlayerManager;
        // The hold comes before the move, so that the player is already held when he changes scene
        // and place.
        manager?.Hold(ArrivalHold);
        World.MoveToScene(player, scene);
        if (manager != null)
        {
            // Whoever was being walked somewhere would go on for ever towards a place that isn't here.
            manager.CancelMoveToPosition();
            manager.Teleport(position, rotation);

            // The other side of a gate is only a few steps away, but he arrives there too.
            manager.LookAhead(isSeen: true);
        }
        else
        {
            player.Transform.Place(position, rotation);
        }

        yield return Wait.Seconds(0.2f);
        // The registry is asked again, because the player may have been replaced or removed during
        // the wait.
        _playerRegistry.PlayerManager?.Release(ArrivalHold);
    }

    /// <summary>Puts the right character in the player's place, where the player stands.</summary>
    public void RefreshPlayerCharacterInPlace()
    {
        if (CurrentScene is not { IsMainMenu: false } || GetPlayer() is not { } player || IsLoading)
        {
            return;
        }

        CharacterBaseStats? character = _characters.GetActiveCharacter(CurrentScene.sceneArea);
        // A player who already is the right character is left alone, since replacing him would
        // destroy and copy him for nothing.
        if (character == null || CharacterBaseStats.IsSame(character, CharacterOf(player)))
        {
            return;
        }

        // The template is looked for before Replace is called, because Replace begins by
        // destroying the current player.
        if (_characters.GetCharacterTemplate(character) is not { } template)
        {
            Log.Error($"[GameManager] {character.characterName} has no template; the current player stays.");
            return;
        }

        Replace(template, character, player.Transform.Position, player.Transform.Rotation, player.Scene);
    }

    private void ContinueStartGame(bool loading)
    {
        // The current character goes first, then the first available one; the list itself may be
        // null or empty, and the log below tells these cases apart.
        CharacterBaseStats? character = _characters.GetCurrentCharacter() ?? _characters.GetAvailableCharacters()?.FirstOrDefault();
        if (_characters.GetCharacterTemplate(character) is not { } template)
        {
            Log.Error(_characters.GetAvailableCharacters() is not { } available ? "[GameManager] CharacterService returned null AvailableCharacters! Implementation might not be registered."
                : available.Count == 0 ? "[GameManager] CharacterService has 0 AvailableCharacters! Check CharacterManager inspector configuration."
                : $"[GameManager] There is no character template for {character?.characterName}.");
            return;
        }

        _characters.SetCurrentCharacter(character!);
        if (GetTargetSceneForStart(loading) is { } scene)
        {
            // Only a new game asks for a save on arrival. A loaded one hands on its profile
            // instead, which may hold the place where the player stood.
            StartIn(scene, template, !loading, character, loading ? _saves.GetSaveData()?.Profile : null);
        }
    }

    /// <summary>
    /// Tries the test scene, then the saved scene, then firstScene, and never returns a main menu,
    /// since starting there would lead round to a new start. A saved scene that is blank, unknown
    /// or a menu costs only a warning and falls through to firstScene.
    /// </summary>
    private SceneSO? GetTargetSceneForStart(bool loading)
    {
        if (gameDebugConfig is { debugTesting: true, testScene: { } testScene })
        {
            if (!testScene.IsMainMenu)
            {
                return testScene;
            }

            Log.Warning("[GameManager] testScene is set to Main Menu. Ignoring it to prevent a New Game loop.");
        }

        if (loading && _saves.GetSaveData() is { } record)
        {
            if (string.IsNullOrEmpty(record.Profile.currentScene))
            {
                Log.Warning("[GameManager] Saved scene name is null or empty. Using firstScene.");
            }
            else if (GetSceneData(record.Profile.currentScene) is not { } saved)
            {
                Log.Warning($"[GameManager] Could not find SceneSO for saved scene: {record.Profile.currentScene}. Using firstScene instead.");
            }
            else if (saved.IsMainMenu)
            {
                Log.Warning("[GameManager] Saved scene is Main Menu. Forcing fallback to firstScene.");
            }
            else
            {
                return saved;
            }
        }

        if (firstScene is null or { IsMainMenu: true })
        {
            Log.Error("[GameManager] There is no first scene to start in.");
            return null;
        }

        return firstScene;
    }

    /// <summary>A start may come while another switch runs; that one ends here, since quests and cutscenes rely on theirs.</summary>
    /// <param name="saved">Who goes on in a game stands where he was, if that is in this place.</param>
    private void StartIn(SceneSO scene, Template template, bool saveGame, CharacterBaseStats? character, SaveModule_Profile? saved = null)
    {
        // Asked before anything is stopped or destroyed, so a refused start leaves the player and
        // the running switch as they were.
        if (!CanArrive(scene, scene.sceneName))
        {
            return;
        }

        _switch?.Stop();
        GetPlayer()?.Destroy();
        _player = null;
        // LoadPlayer is only handed over here and runs as part of the journey. The saved place
        // goes along only if it belongs to this scene: a game saved elsewhere but started in the
        // test scene passes null and uses a spawn point.
        Set(new Journey(scene, scene.sceneName, saveGame, true, () => LoadPlayer(template, character, saved?.currentScene == scene.sceneName ? saved.place : null), Host.Assets.Prepare(template)), "StartGame");
    }

    private void LoadPlayer(Template template, CharacterBaseStats? character, float[]? stood)
    {
        if (CurrentScene is { IsMainMenu: true })
        {
            Log.Info("[GameManager] LoadPlayer aborted because target scene is Main Menu.");
            return;
        }

        // A quest that prescribes a character for this area wins over the one handed in; without a
        // character, the active one of the area is taken.
        if (CurrentScene != null && (character == null || _characters.HasQuestCharacterOverride(CurrentScene.sceneArea)))
        {
            character = _characters.GetActiveCharacter(CurrentScene.sceneArea);
        }

        if (character != null)
        {
            // The character's own template replaces the one handed in. If there is none, the
            // character is dropped too, so that InitializePlayer reads it from the spawned
            // template and the two match.
            if (_characters.GetCharacterTemplate(character) is { } own)
            {
                template = own;
            }
            else
            {
                Log.Error($"[GameManager] {character.characterName} has no player-role template; the default character is spawned instead.");
                character = null;
            }
        }

        // Only the first entry of spawnPos counts; a missing or empty list gives null and leads to
        // the fallback, as does a place whose object is gone.
        Transform? place = CurrentScene?.spawnPos is [var first, ..] ? _availableSpawnPoints.GetValueOrDefault(first) : null;
        if (!(place?.Object).IsAlive())
        {
            place = FallbackPlace();
        }

        // The saved place needs exactly four numbers, free room, ground, and the same scene under
        // it as under the spawn point. For feet at height 3, the room tested is a sphere about 4
        // with radius 0.25, and the ray for the ground runs from 4 down to 2. Without a spawn
        // point the ground is compared with itself, so that last test passes.
        if (stood is [var x, var y, var z, var yaw] && new Vector3(x, y, z) is var feet && IsFree(feet) && GroundAt(feet) is { } ground && ground == GroundAt(place?.Position ?? feet))
        {
            Replace(template, character, feet, Maths.Turn(yaw), World.Active);
            return;
        }

        Replace(template, character, place?.Position ?? Vector3.Zero, place?.Rotation ?? Quaternion.Identity, World.Active);
    }

    /// <summary>Whether nothing stands there: the town may have been built on since.</summary>
    private bool IsFree(Vector3 feet) => !Host.Physics.TouchesSphere(feet + Vector3.UnitY * GroundBelow, BodyRoom, Layers.Closed);

    /// <summary>To what the ground there belongs: a room has a floor of its own, and the town may still be there around it.</summary>
    private Scene? GroundAt(Vector3 feet) =>
        Host.Physics.Ray(feet + Vector3.UnitY * GroundBelow, -Vector3.UnitY, 2f * GroundBelow, Layers.Ground, out Hit ground) ? ground.Object.Scene : null;

    /// <summary>
    /// Takes the first living place of any position, whichever scene it is in. Null makes the
    /// caller spawn at the origin without a turn.
    /// </summary>
    private Transform? FallbackPlace()
    {
        if (CurrentScene?.spawnPos is [var first, ..])
        {
            Log.Warning($"[GameManager] LoadPlayer: Spawn point '{first}' not found in availableSpawnPoints!");
        }

        foreach ((SpawnPosition position, Transform place) in _availableSpawnPoints)
        {
            if (place.Object.IsAlive())
            {
                Log.Warning($"[GameManager] LoadPlayer: Fallback succeeded by picking '{position}'.");
                return place;
            }
        }

        Log.Error("[GameManager] LoadPlayer: No available spawn points registered in the scene! Spawning at 0,0,0.");
        return null;
    }

    /// <summary>
    /// A given standAt goes before the spawn point's position, and a given lookAt before its
    /// rotation. If the character that belongs here differs from the present one, the player is
    /// replaced, otherwise only moved.
    /// </summary>
    private void PlacePlayer(SceneSO target, SpawnPosition spawn, string physicalScene, Vector3? lookAt, Vector3? standAt)
    {
        CharacterBaseStats? character = _characters.HasQuestCharacterOverride(target.sceneArea)
            ? _characters.GetActiveCharacter(target.sceneArea)
            : _characters.GetPlayerSelectedCharacter();
        Transform? place = TryGetSpawnPointInScene(spawn, physicalScene);
        // A missing spawn point matters only without standAt; then another living place in the
        // same physical scene has to do.
        if (place == null && standAt == null)
        {
            Log.Error($"[GameManager] Spawn point '{spawn}' did not register in physical scene '{physicalScene}'.");
            place = _availableSpawnPoints.Values.FirstOrDefault(other => other.Object.IsAlive() && other.Object.Scene.Name == physicalScene);
        }

        // With neither a position nor a loaded scene nothing is touched, and the player stays
        // where he is.
        if ((standAt ?? place?.Position) is not { } position || World.GetScene(physicalScene) is not { } scene)
        {
            return;
        }

        // The turn is taken from the direction between arrival point and goal, so it needs the
        // final position. With standAt alone and no spawn point he isn't turned at all.
        Quaternion rotation = lookAt is { } goal ? Maths.Turn(Maths.Yaw(goal - position)) : place?.Rotation ?? Quaternion.Identity;
        CharacterBaseStats? current = GetPlayer() is { } player ? CharacterOf(player) : null;
        if (character != null && !CharacterBaseStats.IsSame(character, current))
        {
            if (_characters.GetCharacterTemplate(character) is { } template)
            {
                Replace(template, character, position, rotation, scene);
                return;
            }

            Log.Error($"[GameManager] No template was found for {character.characterName}; the current player stays.");
        }

        // Also reached when the new character has no template: the present player then makes the
        // journey.
        Run(TeleportPlayer(physicalScene, position, rotation));
    }

    /// <summary>Quests and hours have put people and things where he arrives.</summary>
    private void StepOutOfOthers()
    {
        // A rider or somebody sitting is left where he is. If the free place found is where he
        // already stands, he isn't teleported.
        if (CurrentScene is { IsMainMenu: false } && GetPlayer()?.Get<PlayerManager>() is { IsRiding: false, IsSitting: false } player
            && _elbowroom.Near(player.Transform.Position, player.Transform) is var free && free != player.Transform.Position)
        {
            player.Teleport(free, player.Transform.Rotation);
        }
    }

    /// <summary>
    /// The old player is destroyed first, so callers must have their template and position ready.
    /// The copy may come up in another scene than the one wanted and is moved before it is
    /// registered, so whoever hears of the new player finds him in the right scene.
    /// </summary>
    private void Replace(Template template, CharacterBaseStats? character, Vector3 position, Quaternion rotation, Scene scene)
    {
        GetPlayer()?.Destroy();
        _player = World.Copy(template, null, position, rotation);
        if (_player.Scene != scene)
        {
            World.MoveToScene(_player, scene);
        }

        InitializePlayer(_player, character);
    }

    private void InitializePlayer(SceneObject player, CharacterBaseStats? character)
    {
        _uiRegistry.ShowPlayerHUD(true);
        // Without a character the one set in the template counts. It has to be read here, before
        // the manager's field is written below.
        character ??= CharacterOf(player);
        if (character != null)
        {
            _characters.SetCurrentCharacter(character);
        }

        if (player.Get<PlayerManager>() is { } manager)
        {
            manager.character = character;
            _playerRegistry.RegisterPlayer(manager);
        }
        else
        {
            // Without a PlayerManager the player isn't registered, but the interface is still set
            // up.
            Log.Error("[GameManager] PlayerManager component not found on player object!");
        }

        _uiRegistry.SetupMobileUI();
        if (character != null)
        {
            _uiRegistry.UpdatePlayerPortrait(character.hpBarIcon);
        }
    }

    private static CharacterBaseStats? CharacterOf(SceneObject player) => player.Get<PlayerManager>()?.character;

    /// <summary>
    /// There is one place to a position across the loaded scenes, so a match may belong to another
    /// scene; then, or when its object is gone, the answer is null.
    /// </summary>
    private Transform? TryGetSpawnPointInScene(SpawnPosition position, string sceneName) =>
        _availableSpawnPoints.TryGetValue(position, out Transform? place) && place.Object.IsAlive() && place.Object.Scene.Name == sceneName ? place : null;
}
