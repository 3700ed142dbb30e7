/*
 * Puts the player at five spots of the town, holds the forward key for five seconds and measures
 * how far he got. Stand has to come before Walk, because Walk takes its start and its direction
 * from where he stands then.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Game.Tests.Quests;

namespace Corvane.Game.Tests.Player;

/// <summary>Among stools, carts and tables of the real town: whoever only holds the key gets out.</summary>
public sealed class WayOutTests : IDisposable
{
    private readonly FollowedKite _player = new();

    public void Dispose() => _player.Dispose();

    [Theory]
    [InlineData(237f, -110f, 90f, true)]
    [InlineData(239f, -110f, 270f, true)]
    [InlineData(241f, -110f, 0f, true)]
    [InlineData(242.7f, -106f, 180f, true)]
    [InlineData(240.6f, -108f, 90f, false)]
    public void Whoever_holds_the_key_gets_out(float x, float z, float yaw, bool isFree)
    {
        Stand(new Vector3(x, 1.2f, z), yaw);
        // Two metres decide. The comparison works both ways: the last case fails if he does get
        // out.
        Assert.True(Walk(5.0) > 2f == isFree, $"he stands at {_player.Player.Transform.Position}");
    }

    private void Stand(Vector3 place, float yaw)
    {
        // That part of the town has to come first.
        _player.Player.Teleport(place, Maths.Turn(yaw));
        _player.Game.Seconds(3.0);
        // Undoes whatever the three seconds did to his place and his turn.
        _player.Player.Teleport(place, Maths.Turn(yaw));
        _player.Player.LookAhead();
        _player.Game.Seconds(0.3);
    }

    private float Walk(double seconds)
    {
        (Vector3 start, Vector3 way) = (_player.Player.Transform.Position, _player.Player.Transform.Forward);
        _player.Host.Devices.Set(Key.W, true);
        _player.Game.Seconds(seconds);
        _player.Host.Devices.Set(Key.W, false);
        // Only progress along his first direction counts: 3 m ahead and 4 m aside gives 3, and
        // going backwards gives less than zero.
        return Vector3.Dot(_player.Player.Transform.Position - start, way);
    }
}
