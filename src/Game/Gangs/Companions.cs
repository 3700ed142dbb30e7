using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Gangs;

/// <summary>
/// The party in the street: whoever belongs to it walks along, and goes through doors with the player. Whom a quest needs comes
/// back after it; who was left behind somewhere goes home, and is there again the next morning.
/// </summary>
public sealed class Companions : IDisposable
{
    private const string Companion = "people/companion";
    private const float LeftBehindMetres = 45f, GroundSearch = 3f;

    private const float ApartMetres = 0.7f;

    /// <summary>Where the lens will stand behind somebody who has just arrived, and how far he has to be from the door before the next one comes through it.</summary>
    private const float LensMetres = 4f, NextComesMetres = 1.8f;

    /// <summary>Who joins from afar comes round a corner behind the player's back.</summary>
    private const float ComesFromMetres = 11f, TakenOverWithinMetres = 30f;

    private static readonly Wait s_pause = Wait.UnscaledSeconds(0.5f);

    private readonly Host _host;
    private readonly GameManager _game;
    private readonly TimeManager _time;
    private readonly SaveSystemManager _saves;
    private readonly GangManager _gang;
    private readonly PlayerRegistry _playerRegistry;
    private readonly ICombatModeService _fights;
    private readonly QuestWorldSpawner _questWorld;
    private readonly TownScenes _town;
    private readonly MotorcycleManager _ride;
    private readonly Sight _sight;
    private readonly PlacesBeside _places;

    /// <summary>For whom there was no room beside the player when he arrived, and where that was.</summary>
    private readonly List<CharacterBaseStats> _comeAfter = [];
    private Vector3 _entrance;
    private readonly List<(CharacterBaseStats Who, AllyAI Body)> _people = [];
    private readonly HashSet<string> _atHome = [];

    /// <summary>Who stays behind for a quest, and goes as soon as nobody looks.</summary>
    private readonly HashSet<string> _stayBehind = [];
    private readonly Routine _watch;
    private List<CharacterBaseStats> _party = [];
    private int _day;

    /// <summary>Who stands there as himself, and whether he still talks.</summary>
    private string _talks = "";

    /// <summary>Whoever made way for a scene comes back even if it ends in a fight.</summary>
    private bool _areAside;
    private Func<bool>? _isTalking;

    public Companions(Host host, GameManager game, TimeManager time, SaveSystemManager saves, GangManager gang, PlayerRegistry player, ICombatModeService fights, QuestWorldSpawner questPeople, TownScenes town, MotorcycleManager ride, Sight sight, PlacesBeside places)
    {
        (_host, _game, _time, _saves, _gang, _playerRegistry, _fights, _questWorld, _town, _ride, _sight, _places) = (host, game, time, saves, gang, player, fights, questPeople, town, ride, sight, places);
        _watch = host.Routines.Run(null, Watch());
        game.OnSwitchScene += GoIn;
        game.OnLoadingComplete += ComeOut;
        saves.OnReloadFromSave += Recall;
        gang.PartyChanged += PartWith;
        player.PlayerRegistered += ReadParty;
        ride.OnMountedChanged += LetHimRide;
        questPeople.TakeOver = HandOver;
    }

    /// <summary>Takes the place of somebody who stands about by himself, and tells where that was.</summary>
    internal Func<string, (Vector3 Place, float Yaw)?>? TakeOver { get; set; }

    /// <summary>Whether somebody has anything to talk about today.</summary>
    internal Predicate<string>? HasTime { get; set; }

    /// <summary>Puts somebody there as himself, and lets him answer. Tells until when he is busy with that.</summary>
    internal Func<string, Vector3, float, Func<bool>?>? Answer { get; set; }

    /// <summary>Lets somebody who no longer comes along walk off from where he stood, if anybody sees him there.</summary>
    internal Action<string, Vector3, float>? SeeOff { get; set; }

    /// <summary>Tells whom the story has sent away, for as long as one of its quests lasts.</summary>
    internal Predicate<string>? HasLeft { get; set; }

    /// <summary>Whether somebody is gone for now, and nobody can take him along.</summary>
    public bool IsGone(CharacterBaseStats who) => HasLeft?.Invoke(who.characterId) == true;

    /// <summary>Who is beside the player now.</summary>
    public IEnumerable<string> Names => _people.Select(static one => one.Who.characterId);

    public bool Has(string person) => IndexOf(person) >= 0;

    /// <summary>Whether somebody goes where the player goes. Who was told to wait somewhere, and left there, waits to be asked again.</summary>
    public bool IsAlong(CharacterBaseStats who) => _party.Contains(who) && !_atHome.Contains(who.SaveKey);

    /// <summary>Whether somebody of the party has something to do elsewhere just now, or was left waiting.</summary>
    public bool ComesLater(CharacterBaseStats who) => IsGone(who) || _atHome.Contains(who.SaveKey) || (_questWorld.IsNeeded(who.characterId) && !Has(who.characterId));

    /// <summary>Lets somebody stay where he is. He belongs to the party again when he is asked.</summary>
    public void LetStay(string person)
    {
        if (IndexOf(person) is var index and >= 0)
        {
            CharacterBaseStats who = _people[index].Who;
            Remove(index);
            _gang.RemoveCharacterFromUIParty(who);
        }
    }

    /// <summary>Whether somebody who came along has time for more than walking.</summary>
    public bool MayTalk(string person) => Has(person) && HasTime?.Invoke(person) == true;

    /// <summary>The story shows a scene that isn't theirs: they go round the corner, and come back from there when it is over.</summary>
    public void StepAside(Predicate<SceneObject> belongs)
    {
        for (int i = _people.Count - 1; i >= 0; i--)
        {
            if (_people[i].Body is var body && body.IsAlive() && body.ShouldFollowPlayer && !belongs(body.Object))
            {
                _areAside = true;
                Remove(i);
            }
        }
    }

    /// <summary>Somebody who came along talks as he would anywhere else. Afterwards he comes along again.</summary>
    public bool TalkTo(string person)
    {
        if (!MayTalk(person) || _isTalking?.Invoke() == true || _people[IndexOf(person)].Body is not { } body || !body.IsAlive())
        {
            return false;
        }

        (Vector3 place, float yaw) = (body.Transform.Position, body.Transform.Yaw);
        Remove(IndexOf(person));
        (_talks, _isTalking) = (person, Answer?.Invoke(person, place, yaw));
        return true;
    }

    /// <summary>Where somebody walks who came along.</summary>
    public Transform? Find(string person)
    {
        foreach ((CharacterBaseStats who, AllyAI? body) in _people)
        {
            if (who.characterId == person && body.IsAlive())
            {
                return body.Transform;
            }
        }

        return null;
    }

    /// <summary>From where he stands he follows.</summary>
    public void ComeAlong(CharacterBaseStats who, Vector3 place, float yaw)
    {
        _atHome.Remove(who.SaveKey);
        if (!Has(who.characterId) && (_party.Contains(who) || _gang.AddCharacterToUIParty(who)))
        {
            Put(who, place, yaw);
        }
    }

    /// <summary>The whole party takes its places around somebody, none right before or behind him; also those who were told to wait elsewhere.</summary>
    public void StandAround(Vector3 middle, float yaw, float radius)
    {
        _atHome.Clear();
        for (int i = 0; i < _party.Count; i++)
        {
            Vector3 place = middle + Vector3.Transform(Vector3.UnitX * radius, Maths.Turn(yaw + 360f * (i + 0.5f) / _party.Count));
            if (IndexOf(_party[i].characterId) is var index and >= 0)
            {
                _people[index].Body.TakePlace(place, yaw);
            }
            else if (MayCome(_party[i]))
            {
                Put(_party[i], place, yaw);
            }
        }
    }

    public void Dispose()
    {
        _watch.Stop();
        _game.OnSwitchScene -= GoIn;
        _game.OnLoadingComplete -= ComeOut;
        _saves.OnReloadFromSave -= Recall;
        _gang.PartyChanged -= PartWith;
        _playerRegistry.PlayerRegistered -= ReadParty;
        _ride.OnMountedChanged -= LetHimRide;
    }

    /// <summary>A quest wants him at the player's side, where he is already: he goes on from there, and nobody sees him twice.</summary>
    private (Vector3 Place, float Yaw)? HandOver(string person)
    {
        if (IndexOf(person) is not (>= 0 and var index) || _people[index].Body is not { } body || !body.IsAlive())
        {
            return null;
        }

        (Vector3, float) place = (body.Transform.Position, body.Transform.Yaw);
        Remove(index);
        return place;
    }

    /// <summary>Nobody runs behind a motorcycle. Where he gets off they come to him.</summary>
    private void LetHimRide(bool isMounted)
    {
        if (isMounted)
        {
            RemoveAll();
        }
    }

    private int IndexOf(string person)
    {
        for (int i = 0; i < _people.Count; i++)
        {
            if (_people[i].Who.characterId == person)
            {
                return i;
            }
        }

        return -1;
    }

    /// <summary>Nobody walks beside himself.</summary>
    private void ReadParty(PlayerManager played) => ReadParty();

    private void PartWith()
    {
        List<CharacterBaseStats> party = _gang.GetAllCharactersInUIParty();
        (string Who, Vector3 Place, float Yaw)[] parted = [.. _people.Where(one => one.Body.IsAlive() && !party.Contains(one.Who)).Select(static one => (one.Who.characterId, one.Body.Transform.Position, one.Body.Transform.Yaw))];
        ReadParty();
        foreach ((string who, Vector3 place, float yaw) in parted)
        {
            SeeOff?.Invoke(who, place, yaw);
        }
    }

    private void ReadParty()
    {
        _party = _gang.GetAllCharactersInUIParty();
        for (int i = _people.Count - 1; i >= 0; i--)
        {
            if (!_party.Contains(_people[i].Who))
            {
                Remove(i);
            }
        }
    }

    private void Remove(int index)
    {
        if (_people[index].Body.IsAlive())
        {
            _people[index].Body.Object.Destroy();
        }

        _people.RemoveAt(index);
    }

    /// <summary>Another saved game is in force. Its party comes out with the player.</summary>
    private void Recall()
    {
        RemoveAll();
        _atHome.Clear();
        _day = _saves.GetSaveData()?.Profile.gameTimeDay ?? 1;
        ReadParty();
    }

    private void RemoveAll()
    {
        _comeAfter.Clear();
        for (int i = _people.Count - 1; i >= 0; i--)
        {
            Remove(i);
        }
    }

    /// <summary>Between two places nobody stands anywhere. Who was told to wait has waited enough for today.</summary>
    private void GoIn()
    {
        foreach ((CharacterBaseStats who, AllyAI body) in _people)
        {
            if (body.IsAlive() && !body.ShouldFollowPlayer && !_stayBehind.Contains(who.characterId))
            {
                _atHome.Add(who.SaveKey);
            }
        }

        RemoveAll();
    }

    private void ComeOut()
    {
        RemoveAll();
        if (_game.CurrentScene is not { IsMainMenu: false } || _playerRegistry.PlayerTransform is not { } player)
        {
            return;
        }

        _entrance = player.Position;
        float yaw = player.Object.Get<PlayerCameraController>()?.GetYaw() ?? player.Yaw;
        Vector3 ahead = Vector3.Transform(Vector3.UnitZ, Maths.Turn(yaw));
        foreach (CharacterBaseStats who in _party)
        {
            Vector2 place = default;
            if (!MayCome(who))
            {
                continue;
            }

            if (_places.Find(null, player.Position, player.Position - ahead * LensMetres, ahead, null, false, ref place))
            {
                Put(who, FindRoom(PlacesBeside.At(player.Position, ahead, place)), yaw)?.ArriveBeside();
            }
            else
            {
                _comeAfter.Add(who);
            }
        }
    }

    /// <summary>Whoever had no room beside the player comes in after him.</summary>
    private void ComeAfter(Transform player)
    {
        if (_comeAfter.Count > 0 && Vector3.Distance(player.Position, _entrance) > NextComesMetres)
        {
            CharacterBaseStats next = _comeAfter[0];
            _comeAfter.RemoveAt(0);
            if (_party.Contains(next) && MayCome(next))
            {
                Put(next, FindRoom(_entrance), Maths.Yaw(player.Position - _entrance));
            }
        }
    }

    /// <summary>Where benches leave little room, two would find the same spot: whoever comes later goes round those who stand there.</summary>
    private Vector3 FindRoom(Vector3 place)
    {
        List<PersonFigure> others = [];
        _host.World.FindAll(others);
        foreach (float away in (ReadOnlySpan<float>)[0f, ApartMetres, 2f * ApartMetres])
        {
            for (int yaw = 0; yaw < 360; yaw += 45)
            {
                if (_host.Navigation.Nearest(place + Vector3.Transform(Vector3.UnitZ * away, Maths.Turn(yaw)), GroundSearch, out Vector3 found)
                    && !others.Exists(other => Vector3.Distance(other.Transform.Position, found) < ApartMetres))
                {
                    return found;
                }
            }
        }

        return place;
    }

    /// <summary>Whoever was spoken to goes on with the player, if he still belongs to the party.</summary>
    private void GoOn()
    {
        if (_talks.Length == 0 || _isTalking?.Invoke() == true)
        {
            return;
        }

        string person = _talks;
        (_talks, _isTalking) = ("", null);
        if (_party.Find(who => who.characterId == person) is { } friend && MayCome(friend) && TakeOver?.Invoke(person) is { } there)
        {
            Put(friend, there.Place, there.Yaw);
        }
    }

    private bool MayCome(CharacterBaseStats who) => who.characterId != _talks && !_atHome.Contains(who.SaveKey) && !Has(who.characterId) && !_questWorld.IsNeeded(who.characterId) && !IsGone(who);

    private AllyAI? Put(CharacterBaseStats who, Vector3 place, float yaw)
    {
        if (_host.Assets.Get<Template>(Companion) is not { } template)
        {
            return null;
        }

        Vector3 ground = _host.Navigation.Nearest(_ride.BesideParked(place), GroundSearch, out Vector3 found) ? found : _playerRegistry.PlayerTransform?.Position ?? place;
        SceneObject body = _host.World.Copy(template, null, ground, Maths.Turn(yaw), false);
        body.Name = who.characterId;
        _host.World.MoveToScene(body, _host.World.Persistent);
        AllyAI ally = body.Get<AllyAI>()!;
        ally.characterData = who;
        if (body.GetBelow<PersonFigure>(true) is { } figure && _host.Assets.Has<PersonModel>(who.characterId))
        {
            // He is himself from the first picture on.
            figure.Person = who.characterId;
        }

        body.SetActive(true);
        _people.Add((who, ally));
        return ally;
    }

    private IEnumerator Watch()
    {
        while (true)
        {
            yield return s_pause;
            if (_party.Count == 0 || _game.IsLoading || _game.CurrentScene is not { IsMainMenu: false } || _playerRegistry.PlayerTransform is not { } player)
            {
                continue;
            }

            GoOn();
            bool isOutside = _town.IsInTown(player.Position);
            if (_day != _time.CurrentDay)
            {
                _day = _time.CurrentDay;
                _atHome.Clear();
                if (!isOutside)
                {
                    // Nobody stands around a bed all night. They wait outside.
                    RemoveAll();
                }
            }

            for (int i = _people.Count - 1; i >= 0; i--)
            {
                (CharacterBaseStats who, AllyAI body) = _people[i];
                if (!body.IsAlive() || _questWorld.IsInQuest(who.characterId) || IsGone(who))
                {
                    Remove(i);
                }
                else if (_questWorld.IsNeeded(who.characterId))
                {
                    SendHome(i);
                }
                else if (_stayBehind.Remove(who.characterId))
                {
                    body.EnableFollowPlayer();
                }
                else if (!body.ShouldFollowPlayer && Vector3.Distance(player.Position, body.Transform.Position) > LeftBehindMetres)
                {
                    _atHome.Add(who.SaveKey);
                    Remove(i);
                }
            }

            if (!_fights.IsCombatModeEnabled && !_game.IsInteractionLocked)
            {
                ComeAfter(player);
            }

            if (isOutside && !_ride.IsMounted && (_areAside || !_fights.IsCombatModeEnabled) && !_game.IsInteractionLocked)
            {
                Join(player);
            }
        }
    }

    /// <summary>Nobody vanishes before the player's eyes: he stays where he is until he is out of the picture.</summary>
    private void SendHome(int index)
    {
        (CharacterBaseStats who, AllyAI body) = _people[index];
        if (!_sight.Sees(body.Transform.Position))
        {
            _stayBehind.Remove(who.characterId);
            Remove(index);
        }
        else if (body.ShouldFollowPlayer)
        {
            _stayBehind.Add(who.characterId);
            body.WaitHere();
        }
    }

    /// <summary>One after the other, whoever is free comes to him.</summary>
    private void Join(Transform player)
    {
        foreach (CharacterBaseStats who in _party)
        {
            if (!MayCome(who))
            {
                continue;
            }

            if (TakeOver?.Invoke(who.characterId) is { } there && Vector3.Distance(there.Place, player.Position) < TakenOverWithinMetres)
            {
                Put(who, there.Place, there.Yaw);
                return;
            }

            Vector3 back = _host.Cameras.Main is { } camera ? -Maths.Normalize(Maths.Level(camera.Transform.Forward)) : -player.Forward;
            if (_host.Navigation.Nearest(player.Position + back * ComesFromMetres, GroundSearch, out Vector3 place) && _host.Navigation.CanReach(place, player.Position))
            {
                Put(who, place, Maths.Yaw(player.Position - place));
                return;
            }
        }

        _areAside = false;
    }
}
