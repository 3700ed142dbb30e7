using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Town;

namespace Corvane.Game.Talk.Voices;

/// <content>What those say who spend their hours in a room, to whoever passes them there.</content>
public sealed partial class TownVoices
{
    /// <summary>A room is small: there only those speak whom one comes up to.</summary>
    private const float BesideInRoom = 2.5f;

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
