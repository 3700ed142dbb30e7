using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>The weight of a walking body: it throws itself forward to set off, sits back to stop and leans into a turn.</summary>
internal sealed class Balance
{
    /// <summary>How long the trunk takes to follow the feet, in seconds.</summary>
    private const float Follows = 0.16f;

    private const float MostLag = 3.5f;

    /// <summary>A body that is faster was put there.</summary>
    private const float Fastest = 15f;

    private Vector3 _body;
    private Vector3 _trunkSpeed;
    private Vector3 _lag;
    private bool _hasStood;

    public void Forget() => _hasStood = false;

    /// <param name="isWalking">Whether its clips carry it about; on a seat or in a fight they know their weight themselves.</param>
    public void Apply(ref Stance stance, Vector3 body, float yaw, bool isWalking, float seconds)
    {
        if (seconds > 0f)
        {
            Vector3 speed = Maths.Level(body - _body) / seconds;
            if (!_hasStood || speed.Length() > Fastest)
            {
                (speed, _trunkSpeed, _lag) = (Vector3.Zero, Vector3.Zero, Vector3.Zero);
            }

            (_body, _hasStood) = (body, true);
            Vector3 lag = isWalking ? speed - _trunkSpeed : Vector3.Zero;
            _trunkSpeed += (speed - _trunkSpeed) * (1f - MathF.Exp(-seconds / Follows));
            _lag += (lag - _lag) * (1f - MathF.Exp(-seconds * 18f));
        }

        if (_lag.LengthSquared() < 1e-6f)
        {
            return;
        }

        Vector3 own = Vector3.Transform(_lag, Maths.Turn(-yaw));
        float ahead = Math.Clamp(own.Z, -MostLag, MostLag), aside = Math.Clamp(own.X, -MostLag, MostLag);
        stance.Hips += new Vector3(aside * 0.012f, -(MathF.Abs(ahead) + MathF.Abs(aside)) * 0.014f, ahead * 0.016f);
        stance.Turn += new Vector3(0f, ahead * 2.5f, -aside * 2f);
        stance.Chest += new Vector3(0f, ahead * 4.5f, -aside * 3.5f);
        stance.Head += new Vector3(0f, ahead * 1.5f, -aside * 1f);
    }
}
