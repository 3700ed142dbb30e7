using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Town;

namespace Corvane.Game.Talk.Voices;

/// <content>What those say who spend their hours in a room, to whoever passes them there.</content>
public sealed partial class TownVoices
{
    /// <summary>A room is small: there only those speak whom one comes up to.</summary>
    private const float BesideInRoom = 2.5f;

    /// <summary>So far somebody in the street answers whoever looks straight at him, so near the line on which he looks.</summary>
    private const float CallsAcross = 5.5f, BesideLine = 0.9f, ChestHeight = 1f;

    private readonly List<RoomPeople> _rooms = [];
    private readonly Dictionary<string, string> _roomTalks = [];
    private SceneObject? _passedInRoom;

    /// <returns>Whether somebody of a room stands beside the player.</returns>
    private bool ListenInRoom(Vector3 place)
    {
        _rooms.Clear();
        World.FindAll(_rooms);
        foreach (RoomPeople room in _rooms)
        {
            if (room.NearestTo(place, BesideInRoom) is not { } person)
            {
                continue;
            }

            if (person != _passedInRoom && Host.ShowChance.Happens(ShareSpeaking) && Choose(TalkOf(room), "", person.Get<PersonFigure>()?.Person ?? "") is { } line)
            {
                Say(line, person.Transform.Position);
            }

            _passedInRoom = person;
            return true;
        }

        _passedInRoom = null;
        return false;
    }

    /// <summary>Whoever is spoken to in a room says what he hasn't said for longest, and in the street what one says there.</summary>
    /// <param name="mayRepeat">Whether somebody of the street says again what was heard lately, rather than nothing.</param>
    /// <returns>False where nobody stands who has anything to say.</returns>
    public bool Answer(Vector3 place, float within = BesideInRoom, bool mayRepeat = false)
    {
        _rooms.Clear();
        World.FindAll(_rooms);
        foreach (RoomPeople room in _rooms)
        {
            if (room.NearestTo(place, within) is { } person && !IsBusy && SayOldest(TalkOf(room), person.Get<PersonFigure>()?.Person ?? "", person.Transform.Position))
            {
                return true;
            }
        }

        if (!IsBusy && Nearest(place, within) is { } passer && DistrictTalk(place) is { } street
            && (Say(street, "", passer) || (mayRepeat && SayOldest(street, passer.Figure?.Person ?? "", passer.Transform.Position))))
        {
            passer.Answer();
            return true;
        }

        List<StreetAnimal> animals = [];
        World.FindAll(animals);
        return animals.Exists(animal => animal.Answer(place));
    }

    /// <summary>The same for whoever stands farther off, straight before the player: of several the nearest. Nobody speaks through a wall.</summary>
    public bool AnswerAhead(Vector3 place, Vector3 look)
    {
        Vector3 chest = place + Vector3.UnitY * ChestHeight;
        float sees = Host.Physics.Ray(chest, look, CallsAcross, Layers.Closed, out Hit wall) ? wall.Distance : CallsAcross;
        for (float ahead = BesideLine; ahead < sees; ahead += BesideLine)
        {
            if (Answer(place + look * ahead, BesideLine, true))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>What somebody hasn't said for longest.</summary>
    private bool SayOldest(string talk, string person, Vector3 from)
    {
        if (!_talks.MayPlay(talk) || _talks.Find(talk)?.Rows.Where(line => _talks.Holds(line.When) && CanSay(person, line.Who)).MinBy(line => _saidAt.GetValueOrDefault(line)) is not { } answer)
        {
            return false;
        }

        _saidAt[answer] = Time.Now;
        _talks.Say(answer, from);
        return true;
    }

    private string TalkOf(RoomPeople room)
    {
        string scene = room.Object.Scene.Name;
        if (!_roomTalks.TryGetValue(scene, out string? talk))
        {
            _roomTalks.Add(scene, talk = "room_" + scene);
        }

        return talk;
    }
}
