using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;

namespace Corvane.Game.Gangs;

/// <summary>
/// Those of the gang who walk with the player because he asked them to. They come along through doors; whom a quest needs,
/// who was left behind somewhere, and everybody the next morning, goes his own way again. A saved game remembers them.
/// </summary>
public sealed class Companions : IDisposable
{
    public const int Most = 2;

    private const string Companion = "people/companion";
    private const float LeftBehind = 45f, Beside = 1.2f, GroundSearch = 3f;

    private static readonly Wait s_pause = Wait.UnscaledSeconds(0.5f);

    private readonly Host _host;
    private readonly GameManager _game;
    private readonly TimeManager _time;
    private readonly SaveSystemManager _saves;
    private readonly GangManager _gang;
    private readonly IPlayerService _player;
    private readonly QuestWorldSpawner _questPeople;
    private readonly List<(CharacterBaseStats Who, AllyAI? Body)> _people = [];
    private readonly Routine _watch;
    private int _day;

    public Companions(Host host, GameManager game, TimeManager time, SaveSystemManager saves, GangManager gang, IPlayerService player, QuestWorldSpawner questPeople)
    {
        (_host, _game, _time, _saves, _gang, _player, _questPeople) = (host, game, time, saves, gang, player, questPeople);
        _watch = host.Routines.Run(null, Watch());
        game.OnSwitchScene += GoIn;
        game.OnLoadingComplete += ComeOut;
        saves.OnReloadFromSave += Recall;
    }

    public bool IsFull => _people.Count >= Most;

    public IEnumerable<string> Names => _people.Select(static one => one.Who.characterId);

    public bool Has(string person)
    {
        foreach ((CharacterBaseStats who, _) in _people)
        {
            if (who.characterId == person)
            {
                return true;
            }
        }

        return false;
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
        if (!IsFull && !Has(who.characterId))
        {
            _day = _time.CurrentDay;
            _people.Add((who, Put(who, place, yaw)));
            Remember();
        }
    }

    public void SendHome(string person)
    {
        int index = _people.FindIndex(one => one.Who.characterId == person);
        if (index >= 0)
        {
            Remove(_people[index].Body);
            _people.RemoveAt(index);
            Remember();
        }
    }

    public void Dispose()
    {
        _watch.Stop();
        _game.OnSwitchScene -= GoIn;
        _game.OnLoadingComplete -= ComeOut;
        _saves.OnReloadFromSave -= Recall;
    }

    private static void Remove(AllyAI? body)
    {
        if (body.IsAlive())
        {
            body.Object.Destroy();
        }
    }

    private void SendAllHome()
    {
        GoIn();
        _people.Clear();
        Remember();
    }

    private void Remember()
    {
        if (_saves.GetSaveData() is { } record)
        {
            record.Inventory.partyMembers = [.. _people.Select(static one => one.Who.SaveKey)];
        }
    }

    /// <summary>Another saved game is in force. Its companions come out with the player.</summary>
    private void Recall()
    {
        _people.ForEach(static one => Remove(one.Body));
        _people.Clear();
        if (_saves.GetSaveData() is { } record)
        {
            _day = record.Profile.gameTimeDay;
            _people.AddRange(_gang.GetAvailableAllies().Where(who => record.Inventory.partyMembers.Exists(who.MatchesSaveKey)).Take(Most).Select(static who => (who, (AllyAI?)null)));
        }
    }

    /// <summary>Between two places nobody stands anywhere. Who was told to wait waits no longer.</summary>
    private void GoIn()
    {
        for (int i = _people.Count - 1; i >= 0; i--)
        {
            (CharacterBaseStats who, AllyAI? body) = _people[i];
            bool follows = body is not { ShouldFollowPlayer: false };
            Remove(body);
            _people[i] = (who, null);
            if (!follows)
            {
                _people.RemoveAt(i);
                Remember();
            }
        }
    }

    private void ComeOut()
    {
        if (_game.CurrentScene is not { IsMainMenu: false } || _player.PlayerTransform is not { } player)
        {
            _people.Clear();
            return;
        }

        for (int i = 0; i < _people.Count; i++)
        {
            Vector3 beside = player.Position - player.Forward + player.Right * (i % 2 == 0 ? Beside : -Beside);
            _people[i] = (_people[i].Who, Put(_people[i].Who, beside, player.Yaw));
        }
    }

    private AllyAI? Put(CharacterBaseStats who, Vector3 place, float yaw)
    {
        if (_host.Assets.Get<Template>(Companion) is not { } template)
        {
            return null;
        }

        Vector3 ground = _host.Navigation.Nearest(place, GroundSearch, out Vector3 found) ? found : _player.PlayerTransform?.Position ?? place;
        SceneObject body = _host.World.Copy(template, null, ground, Maths.Turn(yaw), false);
        body.Name = who.characterId;
        _host.World.MoveToScene(body, _host.World.Persistent);
        AllyAI ally = body.Get<AllyAI>()!;
        ally.characterData = who;
        body.SetActive(true);
        return ally;
    }

    private IEnumerator Watch()
    {
        while (true)
        {
            yield return s_pause;
            if (_people.Count == 0 || _game.IsLoading)
            {
                continue;
            }

            if (_day != _time.CurrentDay)
            {
                SendAllHome();
            }

            for (int i = _people.Count - 1; i >= 0; i--)
            {
                (CharacterBaseStats who, AllyAI? body) = _people[i];
                if (_questPeople.IsInQuest(who.characterId) || (body != null && (!body.IsAlive() || IsLeftBehind(body))))
                {
                    SendHome(who.characterId);
                }
            }
        }
    }

    private bool IsLeftBehind(AllyAI body) =>
        !body.ShouldFollowPlayer && _player.PlayerTransform is { } player && Vector3.Distance(player.Position, body.Transform.Position) > LeftBehind;
}
